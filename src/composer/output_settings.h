#pragma once

#include "composer/composer_state.h"
#include "model/image_format.h"
#include "model/video_length.h"

class BillingState;
class Payment;

// The settings that all chosen models share, and what they are set to.
class OutputSettings {
public:
    OutputSettings(ComposerState &state, Payment &payment);

    struct Offer {
        FalModel::Setting setting; // with the values that can be chosen now
        QString value;             // that holds now; it may be none of them
    };
    QList<Offer> offers() const;
    // The same for any request and its models.
    static QList<Offer> offers(const QList<FalModel> &models, const GenerationRequest &request, bool creditsPay);
    void set(const QString &field, const QString &value) const;

    // A length for each video model, when several models are chosen: these rarely offer the same ones.
    QList<VideoLength::Choice> lengths() const;

    bool allow(const ImageFormat &format) const; // every chosen model can make it

    static QString lengthField() { return u"duration"_s; }
    static QString display(const ImageFormat &format); // "Square · 1:1"

private:
    ComposerState &m_state;
    const BillingState &m_billing;
};
