/*
 * Lists the ranking and rewards of one temple at a time, chosen by tab. Both a click on a tab and
 * a ranking or base info event end in `update`, which redraws the tabs, the list and the player's
 * own row. The selected tab is the sole record of the chosen temple, and the rows read
 * `PantheonData` through it.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { PantheonData, type PantheonRankClass } from './PantheonData';
import { fillTempleRow, showTeam, shownRows } from './templeRows';

const NOT_OPEN_TEXT = 702275;

/** Rankings of the temples that have opened in the pantheon's current season, with their rewards. */
export class PantheonRank extends QF_Dialog<'Arena/PantheonRank'> {
  private readonly temples = TemplateReader.getTemplateArray(TemplateReader.PANTHEON);

  constructor() {
    super('Arena/PantheonRank');
    const tabs = this.view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, () => {
      this.update();
      this.view.getChild('lst_rank').scrollToView(0);
    });
    this.view
      .getChild('lst_rank')
      .setRenderer(this, (index: number, row: UiOf<'Arena/temple_award'>) =>
        this.drawRow(row, index + 1, PantheonData.inst.ranking(this.temple.id)[index]),
      );
  }

  override onDisplay(record: ComPublicData): boolean {
    if (record.tab < 1) return false;
    super.onDisplay(record);
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.temples.length;
    // On a return from another window the tab chosen earlier is kept.
    if (!record.isBack()) tabs.selectedIndex = record.tab - 1;
    for (const code of [
      Proto.API.ProtoTemple_TempleGetTempleRankInfoReq,
      Proto.API.ProtoTemple_TempleGetTempleBaseInfoReq,
    ])
      GameEventManager.onMsg(code, this, this.update, []);
    this.update();
    return true;
  }

  private get temple() {
    // A list without a selection has index -1, which is treated as the first temple.
    return this.temples[Math.max(0, this.view.getChild('lst_tab').selectedIndex)];
  }

  private update(): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.temples.length;
    // Falls back to the first temple if the selected one has not opened: with `templeId` 3,
    // indexes 0 to 2 are allowed and 3 becomes 0.
    if (tabs.selectedIndex >= PantheonData.inst.templeId) tabs.selectedIndex = 0;
    this.view.getChild('lst_rank').numItems = shownRows();
    const own = PantheonData.inst.ownRow(this.temple.id);
    this.drawRow(this.view.getChild('com_rankSelf'), own?.rank ?? 0, own, true);
  }

  private drawTab(index: number, tab: UiOf<'Arena/PantheonRank.lst_tab_item'> & { title: string }): void {
    const { id, name } = this.temples[index];
    const distance = id - PantheonData.inst.templeId;
    tab.title = name;
    tab.getChild('text_openTime').text = TemplateReader.getLanguageById(NOT_OPEN_TEXT);
    // With `templeId` 3, temple 2 gives page 0, temple 4 page 1, and temple 6 has distance 3,
    // which is capped at page 2.
    tab.setPage('c_type', Math.min(2, Math.max(0, distance)));
    tab.touchable = distance <= 0;
  }

  private drawRow(row: UiOf<'Arena/temple_award'>, place: number, entry?: PantheonRankClass, isOwn = false): void {
    fillTempleRow(row, place, entry, isOwn);
    fillRewards(row.getChild('lst_item'), TemplateReader.getRankAward(this.temple.rankType, place));
    const press = row.getChild('lod_bg');
    // The same row is drawn again on every update, so without this the click handlers of earlier
    // entries could pile up.
    press.offAll(this);
    press.onClick(this, showTeam, [this.temple.id, entry?.playerUid ?? 0]);
  }
}
