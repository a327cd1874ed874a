/*
 * Draws the winner, the player's own line and a list of ranks from `WorldBossData`. `onDisplay`
 * draws everything once through `UpData` and registers the same method for ranking and attack
 * messages. `UpData` fills the two fixed parts itself and leaves the list to `drawPlace`, which
 * finds holder and reward by position. The page stores no ranking data of its own, so each drawing
 * uses what `WorldBossData` holds at that moment.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { dimFreeRank, drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { WorldBossData } from '../WorldBossData';
import { nameWithLegion, ownName, ownReward, showPlace } from './bossLines';

const OWN_RANK_TEXT = 912011;
const PLACES_SHOWN_SETTING = 912027;
const { API } = Proto;

/** All ranks with their rewards, including those that no player holds. */
export class WorldBossRank_Ranking extends Page<'AcEvent/com_tab_ranking'> {
  constructor() {
    super('AcEvent/com_tab_ranking');
    this.view.getChild('lst_paiming').setRenderer(this, this.drawPlace);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.UpData();
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossRankAwardReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossAttackReq, this, this.UpData);
    return true;
  }

  /** Shows the player's own rank above the list of all ranks. */
  private UpData(): void {
    const ownEntry = WorldBossData.inst.MyRankAwardData;
    const ownPart = this.view.getChild('com_myPaiming');
    const ownRow = ownPart.getChild('com_row');
    ownPart.getChild('text_t1').text = TemplateReader.getLanguageById(OWN_RANK_TEXT);
    // Rank 0 stands for a player without an entry, as the ranks in the list begin at 1.
    const ownRank = ownEntry?.rank ?? 0;
    showPlace(ownRow, ownName(), ownRank, ownEntry?.damage);
    drawPlaceLook(ownRow.getChild('com_place'), { rank: ownRank, portrait: 'own', isOwnRow: true });
    fillRewards(ownRow.getChild('lst_rewards'), ownReward(false));
    // An empty ranking leaves `winner` undefined, and `&&` passes that on, so `showWinner` has to
    // cope with a missing entry.
    const [winner] = WorldBossData.inst.worldBossRankAward;
    const winnerEntry = winner && {
      name: nameWithLegion(winner),
      score: ComFunConfig.frameValue(winner.damage),
      portrait: winner.headFrame,
    };
    showWinner(this.view.getChild('com_winner'), winnerEntry);
    // The length comes from a setting, not from the number of holders. With 3 holders and a
    // setting of 10, ranks 4 to 10 are drawn as vacant, with their rewards.
    this.view.getChild('lst_paiming').numItems = numberSetting(PLACES_SHOWN_SETTING);
  }

  /** Shows a rank with its reward and the player who holds it. A tap opens that player's profile. */
  private drawPlace(index: number, row: UiOf<'AcEvent/boss_place'>): void {
    const rank = index + 1;
    const { worldBossRankAward: holders } = WorldBossData.inst;
    // Position decides the rank: the entry at index 0 is drawn as rank 1, so the array has to be
    // in rank order without gaps.
    const holder = holders[index];
    row.setPage('c_bg', index % 2);
    const name = holder ? nameWithLegion(holder) : TemplateReader.getLanguageById(Text.VACANT);
    showPlace(row, name, rank, holder?.damage);
    const isOwn = holder?.playerUid === CharData.playerUid;
    drawPlaceLook(row.getChild('com_place'), { rank, portrait: holder?.headFrame, isOwn });
    dimFreeRank(row.getChild('text_name'), !!holder);
    dimFreeRank(row.getChild('text_damage'), !!holder);
    fillRewards(row.getChild('lst_rewards'), WorldBossData.getRankAward(rank));
    const tapArea = row.getChild('img_bg');
    // Done for vacant ranks too: a row that had a holder before would otherwise still open that
    // player's profile.
    tapArea.offAll(this);
    if (holder)
      tapArea.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: holder.playerUid }));
  }
}
