/*
 * Shows the ranking of the hunt on the field map in two tabs, legendary heroes and boss.
 * `ranksBossFight` reads the tab from the UI controller `c_tab`, and `ranking`, `kind` and
 * `prizeOf` branch on it, so entries, page and rewards belong together. `update` runs on opening
 * and on a change of tab. It sets the number of rows, and the virtual list has them drawn by
 * `drawPlace`. The window keeps no copy of the entries but reads them from `WorldBossData` or
 * `GodHeroRankings`.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showWinner } from '../../ui/widgets/rankingParts';
import { BossActivityID } from '../boss/bossRules';
import { LEGEND_PRIZES, Legends } from '../godHeroRules';
import { BossState, WorldBossData } from '../WorldBossData';
import { drawOwnPrizePlace, drawPrizePlace, type PrizeEntry, type PrizeRow } from './prizePlace';
import { GodHeroRankings } from '../GodHeroRankings';

/**
 * With 3 entries the list still has 20 rows: ranks 4 to 20 have no name but show their reward.
 * With 25 entries it has 25 rows.
 */
const FEWEST_ROWS = 20;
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

interface Entry extends PrizeEntry {
  playerUid: number;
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

  /** Opens only while there is something to hunt. */
  override onDisplay(): boolean {
    const { worldBossOpenId: currentBoss, worldBossStatuInfo: fight } = WorldBossData.inst;
    const isBossThere = currentBoss === BossActivityID.RMAPBoss && fight.state === BossState.FIGHTS;
    // A boss fight or an open hunt for legends is enough on its own, so the window can open while
    // one of its tabs has no current hunt.
    if (!isBossThere && !ResouMapData.isGodHeroOpen()) return false;
    super.onDisplay();
    this.update();
    return true;
  }

  private get ranksBossFight(): boolean {
    return this.view.getController('c_tab').selectedIndex === Tab.BOSS;
  }

  /**
   * The position in the array is the rank minus 1, so the order of the source must be kept. The
   * array is built anew on each access, which is why callers read it once into a local variable.
   */
  private get ranking(): Entry[] {
    const { frameValue } = ComFunConfig;
    return this.ranksBossFight
      ? WorldBossData.inst.worldBossRankAward.map(({ playerUid, name, damage, headFrame }) => ({
          playerUid,
          name,
          score: frameValue(damage),
          portrait: playerUid === CharData.playerUid ? 'own' : headFrame,
        }))
      : GodHeroRankings.RMapGodRankArr.map(({ playerUid, name, score }) => ({
          playerUid,
          name,
          score: frameValue(score),
          portrait: playerUid === CharData.playerUid ? 'own' : undefined,
        }));
  }

  /**
   * The boss tab takes precedence. On the other tab, everything except an open mission hunt counts
   * as `WEEK`, even when no legends can be hunted; `prizeOf` falls back in the same way.
   */
  private get kind(): RankingKind {
    const isOfMission = ResouMapData.isGodHeroOpen() === Legends.MISSION;
    if (this.ranksBossFight) return RankingKind.BOSS;
    return isOfMission ? RankingKind.MISSION : RankingKind.WEEK;
  }

  /** Shows the ranking of the selected tab from its top, and the player's own rank below it. */
  private update(): void {
    const { view, ranking: entries } = this;
    view.setPage('c_state', this.kind);
    const list = view.getChild('lst_rank');
    list.numItems = Math.max(FEWEST_ROWS, entries.length);
    list.scrollToView(0);
    showWinner(view.getChild('com_winner'), entries[0]);
    // `findIndex` gives -1 for a player who is not in the ranking, which becomes rank 0. Then
    // `entries[-1]` is undefined, so the score is "--", the reward is empty and the row gets no
    // tap handler. Index 4 becomes rank 5.
    const ownRank = entries.findIndex(({ playerUid }) => playerUid === CharData.playerUid) + 1;
    const own = { name: CharData.charName, score: entries[ownRank - 1]?.score ?? '--', portrait: 'own' };
    const ownRow = view.getChild('com_player');
    drawOwnPrizePlace(ownRow, ownRank, own, ownRank ? this.prizeOf(ownRank) : '');
    this.openProfileOnTap(ownRow, entries[ownRank - 1]);
  }

  private prizeOf(place: number): string {
    if (this.ranksBossFight) return WorldBossData.getRankAward(place);
    const type = ResouMapData.isGodHeroOpen() === Legends.MISSION ? Legends.MISSION : Legends.WEEKLY;
    return TemplateReader.getRankAward(LEGEND_PRIZES[type], place);
  }

  /** Shows a rank with its reward and the player who holds it. A tap opens that player's profile. */
  private drawPlace(index: number, row: PrizeRow): void {
    const { ranking } = this;
    drawPrizePlace(row, index, ranking, this.prizeOf(index + 1));
    this.openProfileOnTap(row, ranking[index]);
  }

  private openProfileOnTap(row: PrizeRow, holder: Entry | undefined): void {
    // The virtual list reuses its rows for other ranks. Without removing the old handler, a tap
    // could still open the profile of the player drawn there before. Rows without a holder stay
    // without a handler.
    row.offAll(this);
    if (holder) row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: holder.playerUid }));
  }

  /** Opens the larger window with the same ranking. */
  private showMore(): void {
    this.closeInterface();
    // The boss window is opened directly. For legends only a request goes out, for the kind of
    // hunt that is open now.
    if (this.ranksBossFight) openPanel(PanelManageIdx.WORLD_BOSS_RANK, { tab: BOSS_RANKING_TAB });
    else GodHeroRankings.sendGodHeroRankReq(ResouMapData.isGodHeroOpen());
  }
}
