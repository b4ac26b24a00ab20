#include "composer_test.h"

#include <gtest/gtest.h>

TEST_F(ComposerTest, ChoosesTheProjectOfResults)
{
    ProjectChipViewModel &chip = *composer.projectChip();
    const auto labels = [&] {
        QStringList labels;
        for (const ChipChoice &choice : chip.choices())
            labels.append(choice.label);
        return labels.join(u'|').toStdString();
    };
    EXPECT_EQ(chip.name(), u"Inbox"_s);
    const QUuid boats = addProject("Boats & Ships");
    addProject("Trees");
    EXPECT_EQ(labels(), "Inbox|Boats & Ships|Trees");

    chip.setSelection(chip.choices()[1].value);
    EXPECT_EQ(state.projectID(), boats);
    EXPECT_EQ(chip.tip(), u"Save to: Boats & Ships. Outputs are saved locally in this project."_s);
    services.projects.archiveProject(boats, true);
    EXPECT_EQ(labels(), "Inbox|Trees");
    EXPECT_EQ(chip.name(), u"Boats & Ships"_s);

    chip.setSelection({});
    EXPECT_EQ(state.projectID(), std::nullopt);
}
