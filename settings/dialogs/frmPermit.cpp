#include "frmPermit.h"

#include "shell/core/membership.h"
#include "shell/members/features.h"
#include "shell/members/member_file.h"

#include <algorithm>

static constexpr int firstRank = 1, rankCount = 5; // columns A to E

frmPermit::frmPermit() : Form("frmPermit", "使用者制限", 6240, 5760, Border::Dialog)
{
    cmbGroup.on.click = &frmPermit::showGroup;
    spdRights.on.click = &frmPermit::spdRights_Click;
    spdRights.on.keyPress = &frmPermit::spdRights_KeyPress;
    cmdOk.on.click = &frmPermit::cmdOk_Click;
    cmdEsc.on.click = [this] { unload(); };
}

void frmPermit::onLoad()
{
    rights = shown = members.PermitTable;
    spdRights.setCols(firstRank + rankCount);
    spdRights.setScrollBars(Bars::Vertical);
    spdRights.setRowHeightMin(285);
    spdRights.setColWidth(0, 3405);
    spdRights.setText(0, 0, "機能");
    for (int rank = 0; rank < rankCount; ++rank) {
        spdRights.setColWidth(firstRank + rank, 465);
        spdRights.setColAlign(firstRank + rank, Align::Center);
        spdRights.setText(0, firstRank + rank, QChar('A' + rank));
    }
    for (const FeatureGroup &group : featureGroups())
        cmbGroup.add(group.name);
    cmbGroup.setListIndex(0);
    centre();
}

void frmPermit::showGroup()
{
    const Grid::Frozen frozen(spdRights);
    const QList<Feature> &features = featureGroups()[cmbGroup.listIndex()].features;
    spdRights.setRows(int(features.size()) + 1);
    for (int row = 1; row < spdRights.rows(); ++row)
        showRow(row);
    spdRights.setTopRow(1);
    spdRights.setRow(1);
    spdRights.setCol(firstRank + 1);
}

void frmPermit::showRow(int row)
{
    const Feature &feature = featureGroups()[cmbGroup.listIndex()].features[row - 1];
    const int ranks = rights.value(feature.path, 1);
    spdRights.setText(row, 0, feature.name);
    for (int rank = 0; rank < rankCount; ++rank)
        spdRights.setText(row, firstRank + rank, ranks >> rank & 1 ? "○" : "");
}

void frmPermit::toggle(int row, int col)
{
    if (row < 0 || row >= spdRights.rows() || col <= firstRank || col >= firstRank + rankCount)
        return;
    const int bit = 1 << (col - firstRank);
    QList<Feature> features = featureGroups()[cmbGroup.listIndex()].features;
    if (row > 0)
        features = {features[row - 1]};
    const bool all = std::ranges::all_of(features, [&](const Feature &f) { return rights.value(f.path, 1) & bit; });
    for (const Feature &feature : features)
        rights[feature.path] = all ? rights.value(feature.path, 1) & ~bit : rights.value(feature.path, 1) | bit;
    for (int i = 1; i < spdRights.rows(); ++i)
        if (i == row || row == 0)
            showRow(i);
}

void frmPermit::spdRights_KeyPress(char16_t &letter)
{
    if (letter == ' ')
        toggle(spdRights.row(), spdRights.col());
}

// Somebody else may have taken a right away meanwhile. A feature that nobody touched is stored too: it is asked about
// no more.
void frmPermit::cmdOk_Click()
{
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features) {
            const auto in = [&](const auto &table) { return table.value(feature.path, 1); };
            members.PermitTable[feature.path] = basBrisk::mergedRanks(in(members.PermitTable), in(shown), in(rights));
        }
    basBrisk::ProtectSave();
    unload();
}
