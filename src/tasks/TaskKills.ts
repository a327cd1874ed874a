import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import {
  sendCityWarorBattleRank,
  dailyKills,
  isShowRedDot_CityWar,
  isShowRedDot_BattleFiled,
  sendCityorBattleReward,
} from './dailyKills';
import { KILL_TASKS, type KillRow, killRows, listedKillRows, takenIds } from './killTasks';
import { KillKind } from './KillKind';
import { CLAIMABLE, OPEN, TAKEN } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { openTaskPanel, onLevelChange } from './pageHelpers';
import { Page } from '../ui/framework/Page';
import { drawButton, drawRewards, drawTexts, flyFromRow, type TaskItem } from './taskRow';

const { API } = Proto;
const FROM_LEVEL_TEXT = 105688;
const NONE = -1;
/** Milliseconds that claimed rewards need to fly from their row to the main interface. */
const FLIGHT_MS = 500;

type KillPage = 'Task/TaskMission_CityWar' | 'Task/TaskMission_Battlefield';

/** Today's rewards for kills, either in city wars or on the field map. */
export abstract class TaskKills extends Page<KillPage> {
  private readonly goals: readonly KillRow[];
  private listedGoals: KillRow[] = [];
  private claimedIds: number[] = [];
  /** Id of the goal that the player has just claimed. Its rewards are animated when its row is drawn next. */
  private MissionID = NONE;

  constructor(
    component: KillPage,
    private readonly kind: KillKind,
  ) {
    super(component);
    this.goals = killRows(kind);
    // The reply opens the ranking by kills.
    this.view.getChild('btn_ok').onClick(this, () => sendCityWarorBattleRank(kind));
    const list = this.view.getChild('lst_rewards');
    list.setVirtual();
    list.setRenderer(this, this.drawGoal);
  }

  private get killsToday(): number {
    return dailyKills[KILL_TASKS[this.kind].score];
  }

  /** Shows the goals. If the player can claim rewards, the list begins with them. */
  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    // The player's legion has a reward and a ranking for the same kills.
    LegionLogic.sendTaskGetCityWar();
    this.refresh();
    const hasReward = this.kind === KillKind.CITY_WAR ? isShowRedDot_CityWar() : isShowRedDot_BattleFiled();
    if (hasReward) this.view.getChild('lst_rewards').scrollToView(0);
    GameEventManager.onMsg(API.ProtoMission_MissionUpdateDayMissReq, this, this.refresh);
    GameEventManager.onMsg(API.ProtoMission_MissionGetDayMissRewardReq, this, this.showClaimed);
    onLevelChange(this, this.refresh);
    return true;
  }

  /** Shows the goals in their order, and the number of kills above them. */
  private refresh(): void {
    const { taken, scoreText } = KILL_TASKS[this.kind];
    this.claimedIds = takenIds(dailyKills[taken]);
    this.listedGoals = listedKillRows(this.goals, this.killsToday, this.claimedIds, CharData.lv);
    this.view.getChild('lst_rewards').numItems = this.listedGoals.length;
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(scoreText, this.killsToday);
  }

  private statusOf({ id, num, lv }: KillRow): number {
    if (this.claimedIds.includes(id)) return TAKEN;
    const isLocked = lv > CharData.lv;
    return this.killsToday >= num && !isLocked ? CLAIMABLE : OPEN;
  }

  /** Draws the row of a goal, with its reward and a button that claims the reward or leads to the fights. */
  private drawGoal(index: number, item: TaskItem): void {
    const goal = this.listedGoals[index];
    const neededKills = goal.num;
    const status = this.statusOf(goal);
    item.getChild('lod_icon').url = ResConfig.getTaskDailyIconUrl(goal.icon);
    const countedKills = Math.min(this.killsToday, neededKills);
    drawTexts(item, goal.name, ComFunConfig.frameAbridgeColorCurrAndNeed(countedKills, neededKills), goal.desc);
    drawRewards(item, goal.reward, { opensDetails: false });
    drawButton(item, status);
    this.showNeededLevel(item, goal);
    const button = item.getChild('btn_ok');
    button.touchable = status !== TAKEN;
    button.offAll(this);
    button.onClick(this, this.claimOrGo, [goal, status]);
    const { MissionID: claimedGoal } = this;
    if (goal.id === claimedGoal) flyFromRow(item, goal.reward);
  }

  /** Shows the level that the reward needs while the player's level is lower. */
  private showNeededLevel(item: TaskItem, { lv: neededLevel, num: neededKills }: KillRow): void {
    const isLocked = neededLevel > CharData.lv;
    item.setPage('c_lv', isLocked);
    item.getChild('text_tips').text = isLocked ? TemplateReader.getLanguageById2(FROM_LEVEL_TEXT, neededLevel) : '';
    // More kills would not help a player whose level is too low for the reward.
    const onlyLacksLevel = isLocked && this.killsToday >= neededKills;
    item.getChild('btn_ok').visible = !onlyLacksLevel;
  }

  private claimOrGo(goal: KillRow, status: number): void {
    if (status === CLAIMABLE) sendCityorBattleReward(this.kind, goal.id);
    else openTaskPanel(goal, this);
  }

  /** Animates the claimed rewards. Only then is the list sorted again, so that the claimed row keeps its place. */
  private showClaimed({ type, index: claimedId }: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
    if (type === this.kind) {
      this.MissionID = claimedId;
      this.view.getChild('lst_rewards').numItems = this.listedGoals.length;
      this.MissionID = NONE;
    }
    timer.once(FLIGHT_MS, this, this.refresh);
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_rewards').numItems = 0;
  }
}
