#include "app/application.h"
#include "support/own_folders.h"

int main(int argc, char **argv)
{
    OwnFolders folders;
    return runApplication(argc, argv);
}
