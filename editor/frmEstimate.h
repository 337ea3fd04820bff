// The window of one estimate or bill. It only holds its parts, each of which has one job and wires its own events.
// Closing really unloads it; the next document gets a fresh one.
#pragma once

#include "editor/commands/block_commands.h"
#include "editor/commands/check_command.h"
#include "editor/commands/clipboard_commands.h"
#include "editor/commands/cover_commands.h"
#include "editor/commands/edit_commands.h"
#include "editor/commands/format_command.h"
#include "editor/commands/import_command.h"
#include "editor/commands/number_commands.h"
#include "editor/commands/stamp_commands.h"
#include "editor/commands/view_commands.h"
#include "editor/editing/input_modes.h"
#include "editor/exchange/transfer_file.h"
#include "editor/frame/auto_saver.h"
#include "editor/frame/closing.h"
#include "editor/frame/menu_state.h"
#include "editor/frame/opening.h"
#include "editor/frame/tool_bar.h"
#include "editor/moving/grid_mouse.h"
#include "editor/moving/stepping.h"
#include "editor/outward/file_commands.h"
#include "editor/outward/ledger_commands.h"
#include "editor/outward/price_quoting.h"
#include "editor/outward/print_command.h"
#include "shell/core/unsaved_work.h"

class frmEstimate final : public EstimateWindow,
                          public DocumentWindow,
                          public LedgerPartner,
                          public OrderOwner,
                          public HoldsWork {
public:
    bool Form_Set(const DocumentToOpen &, Showing view) override;
    const DocumentToOpen &opened() const override { return source; }
    bool unUse() const override { return !inUse; }
    StoredEstimate &document() override { return cEst; }
    News catchUp() override { return inUse ? opening.catchUp() : News::None; }
    void closeUnsaved() override;

    bool Protect() override { return protection.Protect(); }
    QString Face(int field) const override { return cover.Face(field); }
    void Face(int field, const QString &text) override { cover.Face(field, text); }
    std::optional<SelectedLines> selection() const override;
    void PriceQuote(const QList<QuoteLine> &, const QString &MidleName) override;
    void mnuPrint_Click() override { menus.mnuPrint.click(); }
    bool DataPrint(File &file, const TransferOptions &options) override { return transfer.DataPrint(file, options); }
    bool DataInput(File &) override;
    bool rebuild(File &) override;
    QString formulaDoubts() override;

    void ObjectExchange(Form &object) override { imports.ObjectExchange(object); }
    void CustomExchange(Form &customer) override { imports.CustomExchange(customer); }
    void SiteExchange(Form &site, SiteAmount total) override { imports.SiteExchange(site, total); }
    void takeCover(DocumentWindow &other) override { imports.takeCover(other); }
    void OrderReset() override { orders.OrderReset(); }

    Value EstmData(int sheet, int line, DataColumn, Side); // for other editions; empty where there is no such cell
    QString itemName(int line) { return cEst.estm(0).Name(line, Side::Estimate); }

    Closes closes() const override { return Closes::WithDocuments; }
    QString role() const override { return QString("%1-%2-%3").arg(typeName()).arg(int(wk())).arg(source.id.EstNum); }
    void saveNow() override;
    void keepHere() override;
    bool hasUnsavedWork() const override;
    bool isAheadOfServer() const override { return inUse && cEst.file.hasNewText(); }
    void keepLayout() override { arrangement.keepLayout(); }

    // clang-format off
    Notices       notices     {*this};
    Protection    protection  {*this, notices};

    Totals        totals      {*this, notices};
    DetailPanels  panels      {*this, notices, protection, totals};
    CoverPanel    cover       {*this, notices, panels};

    FormerText    former      {cEst};
    CellEditor    cells       {*this, notices, protection, panels, former};
    CoverEditor   fields      {*this, notices, protection, panels, cover, former};
    Editors       editors     {*this, panels, cells, fields};
    CellKeys      cellKeys    {*this, notices, protection, panels, cells, editors};
    InputModes    inputModes  {*this, protection, cells, fields};
    CommandRunner runner      {*this, notices, protection, panels, editors};

    const EstimateParts parts {*this, cEst, notices, protection, panels, runner};

    Descent       descent     {parts};
    Stepping      stepping    {parts, descent};
    JumpPanel     jump        {parts, editors, former, descent};
    TreePanel     tree        {parts, descent, jump};
    GridMouse     gridMouse   {parts, cells, cellKeys, editors, descent, jump};

    EditCommands  edits       {parts, editors};
    ViewCommands  views       {parts, cover};
    CoverCommands covers      {parts, cover, editors};
    StampCommands stamps      {parts, editors};
    CheckCommand  check       {parts};

    LineCommands      lines     {parts};
    BlockCommands     blocks    {parts, lines};
    ImportCommand     importing {parts, lines};
    ClipboardCommands clipboard {parts, editors, lines};
    NumberCommands    numbers   {parts};
    FormatCommand     formatting{parts, views};
    DocumentTransfer  transfer  {cEst, SEE};

    FileCommands  files       {parts, cells, editors};
    PrintCommand  printing    {parts, editors};
    PriceQuoting  quoting     {parts, lines, clipboard};

    OrderCommands  orders     {parts};
    LedgerImport   imports    {parts, cover};
    LedgerCommands ledgers    {parts, cover, imports, orders};
    WayBack        wayBack    {*this, imports};

    MenuState     menuState   {parts, cells, fields, editors, orders};
    ToolBar       tools       {parts, editors, jump, orders, wayBack};
    Arrangement   arrangement {parts, totals};
    ListEntry     entry       {*this, notices, cover, editors};
    AutoSaver     autoSaver   {parts, arrangement, entry};
    Opening       opening     {*this, {notices, totals, panels, cover, editors, tree, imports, arrangement, entry}};
    Closing       closing     {parts, editors, jump, orders, arrangement, entry, wayBack};
    // clang-format on

private:
    void placeClient() override { arrangement.Form_Resize(); }
    void onActivate() override;
    void onUnload(bool &cancel) override;

    bool inUse = false;
};
