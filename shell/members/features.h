// The features that a member's rank opens or closes, by the path under which they are asked for.
#pragma once

#include <QList>
#include <QString>

struct Feature {
    QString name;
    QList<int> path;
};
struct FeatureGroup {
    QString name;
    QList<Feature> features;
};
const QList<FeatureGroup> &featureGroups();
