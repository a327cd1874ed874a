import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BossActivityID } from '../boss/bossRules';
import { GodHeroLogic } from '../GodHeroLogic';
import { LEGEND_PRIZES, Legends } from '../godHeroRules';
import { BossState, WorldBossData } from '../WorldBossData';
import { drawPrizePlace, drawUnranked, type PrizeRow } from './prizePlace';

const PLACES = 20;
const BOSS_RANKING_TAB = 1;
enum Tab {
  LEGENDS,
  BOSS,
}
/** Kind of the ranking that is shown. The values are those of the UI controller `c_state`. */
enum RankingKind {
  WEEK,
  MISSION,
  BOSS,
}

interface Entry {
  playerUid: number;
  name: string;
  score: number;
}

/** Ranking of the current hunt on the field map: legendary heroes, or the boss. */
export class RMapRanking extends QF_Window<'MainInterface/win_rank'> {
  constructor() {
    super('MainInterface/win_rank');
    const { view } = this;
    const list = view.getChild('lst_rank');
    list.setVirtual();
    list.setRenderer(this, this.drawPlace);
    view.getController('c_tab').on('change', this, this.update);
    view.getChild('btn_more').onClick(this, this.showMore);
  }

  override onDisplay(): boolean {
    const { inst } = WorldBossData;
    const isBossThere =
      inst.worldBossOpenId === BossActivityID.RMAPBoss && inst.worldBossStatuInfo.state === BossState.FIGHTS;
    if (!isBossThere && !ResouMapData.isGodHeroOpen()) return false;
    super.onDisplay();
    this.update();
    return true;
  }

  private get isOfBoss(): boolean {
    return this.view.getController('c_tab').selectedIndex === Tab.BOSS;
  }

  private get entries(): Entry[] {
    return this.isOfBoss
      ? WorldBossData.inst.worldBossRankAward.map(({ playerUid, name, damage }) => ({ playerUid, name, score: damage }))
      : GodHeroLogic.RMapGodRankArr;
  }

  private update(): void {
    const { view, entries } = this;
    const isOfMission = ResouMapData.isGodHeroOpen() === Legends.MISSION;
    view.setPage('c_state', this.isOfBoss ? RankingKind.BOSS : isOfMission ? RankingKind.MISSION : RankingKind.WEEK);
    const list = view.getChild('lst_rank');
    list.numItems = Math.max(PLACES, entries.length);
    list.scrollToView(0);
    const ownIndex = entries.findLastIndex(({ playerUid }) => playerUid === CharData.playerUid);
    if (ownIndex < 0) drawUnranked(view.getChild('com_player'), CharData.charName);
    else this.drawPlace(ownIndex, view.getChild('com_player'));
  }

  private prizeOf(place: number): string {
    if (this.isOfBoss) return WorldBossData.getRankAward(place);
    const type = ResouMapData.isGodHeroOpen() === Legends.MISSION ? Legends.MISSION : Legends.WEEKLY;
    return TemplateReader.getRankAward(LEGEND_PRIZES[type], place);
  }

  private drawPlace(index: number, row: PrizeRow): void {
    const entry = this.entries[index];
    drawPrizePlace(
      row,
      index,
      entry && { name: entry.name, score: ComFunConfig.frameValue(entry.score) },
      this.prizeOf(index + 1),
    );
    row.offAll(this);
    if (entry) row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: entry.playerUid }));
  }

  private showMore(): void {
    this.closeInterface();
    if (this.isOfBoss) openPanel(PanelManageIdx.WORLD_BOSS_RANK, { tab: BOSS_RANKING_TAB });
    else GodHeroLogic.sendGodHeroRankReq(ResouMapData.isGodHeroOpen());
  }
}
