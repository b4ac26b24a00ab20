#pragma once

class Jobs;
struct Shell;

// Makes of what models give back the sounds that were asked for, before they are saved: the sound out of a clip, parts under
// their names and without the silent ones, and an extension joined to the sound that it extends.
void finishSounds(const Shell &shell, Jobs &jobs);
