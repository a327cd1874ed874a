import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { PantheonData, type PantheonRankClass } from './PantheonData';
import { LegionData } from '../../legion/LegionData';
import { showWinner } from '../../ui/widgets/rankingParts';
import { fillTempleRow, showTeam, shownRows } from './templeRows';

const NOT_OPEN_TEXT = 702275;

/** Pages of a tab's controller `c_type`. */
enum TabPage {
  OPEN,
  OPENS_NEXT,
  OPENS_LATER,
}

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
    this.view.getChild('lst_rank').setRenderer(this, (index: number, row: UiOf<'Arena/temple_award'>) => {
      this.drawRow(row, index + 1, PantheonData.inst.ranking(this.temple.id)[index]);
    });
  }

  /** Shows the ranking of the temple `record.tab`; temples count from 1. */
  override onDisplay(record: ComPublicData): boolean {
    if (record.tab < 1) return false;
    super.onDisplay(record);
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.temples.length;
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
    return this.temples[Math.max(0, this.view.getChild('lst_tab').selectedIndex)];
  }

  /** Shows the selected ranking, with the player's own row below. */
  private update(): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.temples.length;
    // Temples open one after another. When a new season begins, the selected one may be locked again.
    const { templeId: lastOpened } = PantheonData.inst;
    const isLocked = tabs.selectedIndex + 1 > lastOpened;
    if (isLocked) tabs.selectedIndex = 0;
    this.view.getChild('lst_rank').numItems = shownRows();
    const [winner] = PantheonData.inst.ranking(this.temple.id);
    const winnerName = winner && LegionData.getLegName(winner.name, winner.factionUid);
    showWinner(this.view.getChild('com_winner'), winner && { ...winner, name: winnerName, portrait: winner.icon });
    const ownEntry = PantheonData.inst.ownRow(this.temple.id);
    this.drawRow(this.view.getChild('com_rankSelf'), ownEntry?.rank ?? 0, ownEntry, { isOwn: true });
  }

  /** Draws the tab of a temple. A temple that has not opened yet is locked. */
  private drawTab(index: number, tab: UiOf<'Arena/PantheonRank.lst_tab_item'> & { title: string }): void {
    const { id, name } = this.temples[index];
    const daysUntilOpen = id - PantheonData.inst.templeId;
    tab.title = name;
    tab.getChild('text_openTime').text = TemplateReader.getLanguageById(NOT_OPEN_TEXT);
    tab.setPage('c_type', clamp(daysUntilOpen, TabPage.OPEN, TabPage.OPENS_LATER));
    tab.touchable = daysUntilOpen <= 0;
  }

  /** Draws a place of the ranking with its reward. A tap on it shows the player's team. */
  private drawRow(
    row: UiOf<'Arena/temple_award'>,
    place: number,
    entry?: PantheonRankClass,
    { isOwn = false } = {},
  ): void {
    fillTempleRow(row, place, entry, { isOwn });
    row.setPage('c_unranked', !place);
    fillRewards(row.getChild('lst_item'), TemplateReader.getRankAward(this.temple.rankType, place));
    const background = row.getChild('lod_bg');
    background.offAll(this);
    background.onClick(this, showTeam, [this.temple.id, entry?.playerUid ?? 0]);
  }
}
