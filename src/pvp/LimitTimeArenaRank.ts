/*
 * Shows the places of the contest with their awards on one tab and the rewards for the player's
 * points on the other. Both tabs draw from the shared LimitTimeArenaData: update takes the sorted
 * rewards from it and sets the list lengths, and the two row renderers then look up their entry by
 * index. Claims and ranking requests go out through LimitTimeArenaLogic, and the contest events
 * registered in onDisplay lead back to update.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { LimitTimeArenaData, type PointReward, RewardState } from './LimitTimeArenaData';
import { ArenaStatus } from './limitArenaRules';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

/**
 * Pages 0 and 1 of a row's c_tab alternate by row, so the player's own row needs a third page.
 */
const OWN_ROW_PAGE = 2;

const award = (rank: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_51, rank);

/** Ranking of the contest in which teams take and hold three positions, and the rewards for points. */
export class LimitTimeArenaRank extends QF_Window<'AcEvent/com_rankpm'> {
  /**
   * Rows of the rewards tab, replaced at each update. drawReward looks up its entry here by index,
   * so the list length must come from this same array.
   */
  private rewards: PointReward[] = [];

  constructor() {
    super('AcEvent/com_rankpm');
    this.view.getChild('lst_usersall').setRenderer(this, this.drawPlace);
    this.view.getChild('lst_users').setRenderer(this, this.drawReward);
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    // Tab 1 is the rewards tab. A record without a tab selects the ranking.
    this.view.setPage('c_tab', record.tab === 1);
    for (const type of [
      E.ACT_LIMIT_ARENA_INFO_UPDATE,
      E.ACT_LIMIT_ARENA_MYREWARD_UPDATE,
      E.ACT_LIMIT_ARENA_RANK_UPDATE,
      E.ACT_LIMIT_ARENA_MYPOINT_UPDATE,
    ])
      GameEventManager.on(type, this, this.update);
    // Draws what is already stored, so the window isn't blank while a request is on its way.
    this.update();
    // If the window opens on the rewards tab, the ranking has not been requested yet: request it now.
    if (record.tab === 1 && LimitTimeArenaData.inst.m_status === ArenaStatus.RUNNING)
      LimitTimeArenaLogic.sendLimitArenaRank(false);
    return true;
  }

  private update(): void {
    const { view } = this;
    const { inst } = LimitTimeArenaData;
    this.rewards = inst.sortedRewards;
    // The length comes from a setting, not from the number of ranked players.
    view.getChild('lst_usersall').numItems = numberSetting(Setting.LIMIT_ARENA_ROWS);
    view.getChild('lst_users').numItems = this.rewards.length;
    view.getChild('tab_points').showRedPoint(inst.getRedLimitTimeArenaRank());
    view.getChild('text_name').text = TemplateReader.getLanguageById2(Text.MY_POINTS, inst.m_rankPower);
    view.getChild('text_ranknum').text = TemplateReader.getLanguageById2(Text.MY_PLACE, inst.m_rank || '--');
    fillRewards(view.getChild('lst_rewards'), award(inst.m_rank));
  }

  private drawPlace(index: number, item: UiOf<'AcEvent/com_rankpm.lst_usersall_item'>): void {
    // Rows count from 0 and places from 1, so row 0 asks for place 1.
    const { rank, name, power, playerUid } = LimitTimeArenaData.inst.getRankData(index + 1);
    // The own row takes page 2 wherever it stands. For the others parity decides: row 3 gives page
    // 1, row 4 gives page 0.
    item.setPage('c_tab', playerUid === CharData.playerUid ? OWN_ROW_PAGE : index % 2);
    item.getChild('text_rank').text = String(rank);
    item.getChild('text_name').text = name;
    item.getChild('text_num').text = ComFunConfig.frameValue2(power);
    fillRewards(item.getChild('lst_rewards'), award(rank));
  }

  private drawReward(index: number, item: UiOf<'AcEvent/com_rankpm.lst_users_item'>): void {
    const { row, state } = this.rewards[index];
    item.setPage('c_state', state);
    item.getChild('text_name').text = TemplateReader.getLanguageById2(
      Text.POINTS_SO_FAR,
      ComFunConfig.frameColorCurrAndNeed2(LimitTimeArenaData.inst.m_point, row.integral),
    );
    fillRewards(item.getChild('lst_rewards'), row.rewards);
    const button = item.getChild('btn_reward');
    button.enabled = state === RewardState.READY;
    button.showRedPoint(button.enabled);
    // A row is drawn again at each update, and each time with a new click function. Without
    // removing the old ones, a single tap would send several claims.
    button.offAll(this);
    button.onClick(this, () => LimitTimeArenaLogic.sendGetSelfAward(row.id));
  }
}
