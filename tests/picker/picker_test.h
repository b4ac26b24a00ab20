#pragma once

#include "billing/payment.h"
#include "picker/model_controls.h"
#include "shell/services.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// The controls with which models are chosen, for a request that nobody sends.
class PickerTest : public testing::Test {
protected:
    PickerTest() { waited(payment.billing().keysReady()); }

    // Adds a model to the catalog, as if the user had.
    void addModel(const FalModel &model) { services.catalog.add(model); }

    const QTemporaryDir folder;
    QueueProvider provider;
    StandInGateway gateway;
    Services services{folder.filePath(u"settings"_s)};
    Payment payment{services.shell, standIns(provider.hosts(), gateway.address())};
    ChosenModels models{services.catalog};
    ModelControls controls{services.catalog, models, payment};
};
