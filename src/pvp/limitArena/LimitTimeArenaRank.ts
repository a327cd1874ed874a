/*
 * Draws a window with two tabs from `LimitTimeArenaData`: the places with their rewards, and the
 * rewards for points. `onDisplay` registers `update` for four events, so a change to the points,
 * the ranking, the claimed rewards or the contest redraws both tabs. `update` sets the lengths of
 * the lists, and the renderers from the constructor fill the rows. A claim goes out through
 * `LimitTimeArenaLogic`, and its reply raises an event that leads back to `update`.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { placeNumber } from '../../ui/widgets/medals';
import { dimFreeRank, drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type PointReward, RewardState } from './limitArenaRewards';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { ArenaStatus } from './limitArenaRules';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const OWN_ROW_PAGE = 2;
const NO_VALUE = '--';
const REWARDS_TAB = 1;

const awardOfPlace = (place: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_51, place);

/** Ranking of the contest in which teams take and hold three positions, and the rewards for points. */
export class LimitTimeArenaRank extends QF_Window<'AcEvent/com_rankpm'> {
  /**
   * The rewards in the order of their rows. `drawReward` looks them up by row index, so `update`
   * must replace this array before it sets the length of the list.
   */
  private rewards: PointReward[] = [];

  constructor() {
    super('AcEvent/com_rankpm');
    this.view.getChild('lst_usersall').setRenderer(this, this.drawPlace);
    this.view.getChild('lst_users').setRenderer(this, this.drawReward);
  }

  /** Shows the ranking, or the rewards for points if `record.tab` is 1. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    // Any other value of `tab`, also a missing one, opens the ranking.
    const showsRewards = record.tab === REWARDS_TAB;
    this.view.setPage('c_tab', showsRewards);
    // The update of the contest's state belongs here too: a change of state can delete the
    // ranking, the player's place and his points, and the window must then stop showing them.
    for (const type of [
      E.ACT_LIMIT_ARENA_INFO_UPDATE,
      E.ACT_LIMIT_ARENA_MYREWARD_UPDATE,
      E.ACT_LIMIT_ARENA_RANK_UPDATE,
      E.ACT_LIMIT_ARENA_MYPOINT_UPDATE,
    ])
      GameEventManager.on(type, this, this.update);
    // Shows at once what is already stored. The reply to the request below arrives later and
    // redraws the window through `ACT_LIMIT_ARENA_RANK_UPDATE`, which is why the listeners are
    // registered first.
    this.update();
    // If the window opens on the rewards tab, the ranking has not been requested yet: request it now.
    if (showsRewards && LimitTimeArenaData.inst.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.reloadRank();
    return true;
  }

  /** Updates both tabs, and the player's own points and place. */
  private update(): void {
    const { view } = this;
    const { inst } = LimitTimeArenaData;
    this.rewards = inst.sortedRewards;
    // The number of rows comes from a setting, not from the number of ranked players, so
    // `drawPlace` must also cope with places that nobody holds.
    view.getChild('lst_usersall').numItems = numberSetting(Setting.LIMIT_ARENA_ROWS);
    view.getChild('lst_users').numItems = this.rewards.length;
    const canClaimReward = inst.getRedLimitTimeArenaRank();
    view.getChild('tab_points').showRedPoint(canClaimReward);
    // `m_rankPower` arrives with the ranking, while the rewards tab compares `m_point`, which has
    // its own push. The two can differ for a while, so one cannot replace the other.
    view.getChild('text_name').text = TemplateReader.getLanguageById2(Text.MY_POINTS, inst.m_rankPower);
    // A place of 0 means that the player is not ranked. `||` turns it into the dashes; `??` would
    // let the 0 through.
    view.getChild('text_ranknum').text = TemplateReader.getLanguageById2(Text.MY_PLACE, inst.m_rank || NO_VALUE);
    // Undefined while no ranking is stored, for example after the contest has ended. The lines
    // below therefore use `?.`, and `showWinner` gets undefined instead of a winner.
    const winner = inst.m_rankData.get(1);
    const portrait = winner?.playerUid === CharData.playerUid ? 'own' : undefined;
    const score = ComFunConfig.frameValue2(winner?.power ?? 0);
    showWinner(view.getChild('com_winner'), winner && { name: winner.name, score, portrait });

    // The player's own row below the list.
    drawPlaceLook(view.getChild('com_own'), { rank: inst.m_rank, portrait: 'own', isOwnRow: true });
    view.getChild('text_own_rank').text = inst.m_rank ? placeNumber(inst.m_rank) : NO_VALUE;
    view.getChild('text_own_name').text = CharData.charName;
    view.getChild('text_own_points').text = ComFunConfig.frameValue2(inst.m_rankPower);
    // Places count from 1, so no award is looked up for place 0.
    fillRewards(view.getChild('lst_rewards'), inst.m_rank ? awardOfPlace(inst.m_rank) : '');
  }

  /** Draws a place of the ranking with the reward that its player gets at the end of the contest. */
  private drawPlace(index: number, item: UiOf<'AcEvent/com_rankpm.lst_usersall_item'>): void {
    // Rows count from 0 and places from 1: row 0 shows place 1. The result is destructured without
    // a check, so `getRankData` has to return an object for a free place too.
    const { rank, name, power: points, playerUid } = LimitTimeArenaData.inst.getRankData(index + 1);
    const isOwn = playerUid === CharData.playerUid;
    // Other rows alternate between two pages: row 4 gets page 0 and row 5 gets page 1. The
    // player's own row gets page 2 wherever it stands.
    item.setPage('c_tab', isOwn ? OWN_ROW_PAGE : index % 2);
    const isFree = !playerUid;
    drawPlaceLook(item.getChild('com_place'), {
      rank,
      name: isFree ? '' : name,
      portrait: isOwn ? 'own' : undefined,
      isOwn,
    });
    item.getChild('text_rank').text = placeNumber(rank);
    item.getChild('text_name').text = name;
    dimFreeRank(item.getChild('text_name'), !isFree);
    item.getChild('text_num').text = isFree ? '' : ComFunConfig.frameValue2(points);
    // Free places show their reward as well, since it depends on the place and not on a player.
    fillRewards(item.getChild('lst_rewards'), awardOfPlace(rank));
  }

  /** Draws a reward for points, with the button that claims it. */
  private drawReward(index: number, item: UiOf<'AcEvent/com_rankpm.lst_users_item'>): void {
    const { row, state } = this.rewards[index];
    const canClaim = state === RewardState.READY;
    const progress = ComFunConfig.frameColorCurrAndNeed2(LimitTimeArenaData.inst.m_point, row.integral);
    // The state itself is the page number, so the values of `RewardState` and the pages of
    // `c_state` must keep the same order.
    item.setPage('c_state', state);
    item.getChild('text_name').text = TemplateReader.getLanguageById2(Text.POINTS_SO_FAR, progress);
    fillRewards(item.getChild('lst_rewards'), row.rewards);
    const claimButton = item.getChild('btn_reward');
    claimButton.enabled = canClaim;
    claimButton.showRedPoint(canClaim);
    // This renderer runs again at each update, and a row may then stand for another reward.
    // Without the removal, handlers would pile up and one click could also claim the rewards drawn
    // here earlier.
    claimButton.offAll(this);
    claimButton.onClick(this, () => LimitTimeArenaLogic.sendGetSelfAward(row.id));
  }
}
