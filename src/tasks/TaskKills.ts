import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { KILL_TASKS, KillKind, type KillRow, killRows, listedKillRows, takenIds } from './killTasks';
import { CLAIMABLE, OPEN, TAKEN } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { TaskLogic } from './TaskLogic';
import { openTaskPanel, onLevelChange } from './pageHelpers';
import { Page } from '../ui/framework/Page';
import { drawButton, drawRewards, drawTexts, flyFromRow, type TaskItem } from './taskRow';

const { API } = Proto;
const FROM_LEVEL_TEXT = 105688;
const NONE = -1;
const FLIGHT_MS = 500;

type KillPage = 'Task/TaskMission_CityWar' | 'Task/TaskMission_Battlefield';

/** Today's rewards for kills, either in city wars or on the field map. */
export abstract class TaskKills extends Page<KillPage> {
  private readonly rows: readonly KillRow[];
  private listed: KillRow[] = [];
  private taken: number[] = [];
  /** Id of the row that the player has just claimed. Its rewards are animated when the row is drawn next. */
  private MissionID = NONE;

  constructor(
    component: KillPage,
    private readonly kind: KillKind,
  ) {
    super(component);
    this.rows = killRows(kind);
    this.view.getChild('btn_ok').onClick(this, () => TaskLogic.sendCityWarorBattleRank(kind));
    const list = this.view.getChild('lst_rewards');
    list.setVirtual();
    list.setRenderer(this, this.draw);
  }

  private get score(): number {
    return TaskLogic.m_cityWarorBattleTask[KILL_TASKS[this.kind].score];
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    LegionLogic.sendTaskGetCityWar();
    this.refresh();
    if (this.kind === KillKind.CITY_WAR ? TaskLogic.isShowRedDot_CityWar() : TaskLogic.isShowRedDot_BattleFiled())
      this.view.getChild('lst_rewards').scrollToView(0);
    GameEventManager.onMsg(API.ProtoMission_MissionUpdateDayMissReq, this, this.refresh);
    GameEventManager.onMsg(API.ProtoMission_MissionGetDayMissRewardReq, this, this.showClaimed);
    onLevelChange(this, this.refresh);
    return true;
  }

  private refresh(): void {
    this.taken = takenIds(TaskLogic.m_cityWarorBattleTask[KILL_TASKS[this.kind].taken]);
    this.listed = listedKillRows(this.rows, this.score, this.taken, CharData.lv);
    this.view.getChild('lst_rewards').numItems = this.listed.length;
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(KILL_TASKS[this.kind].scoreText, this.score);
  }

  private draw(index: number, item: TaskItem): void {
    const row = this.listed[index];
    const goal = row.num;
    const isLocked = row.lv > CharData.lv;
    const isReached = goal <= this.score;
    const status = this.taken.includes(row.id) ? TAKEN : isReached && !isLocked ? CLAIMABLE : OPEN;
    item.getChild('lod_icon').url = ResConfig.getTaskDailyIconUrl(row.icon);
    drawTexts(item, row.name, ComFunConfig.frameAbridgeColorCurrAndNeed(Math.min(this.score, goal), goal), row.desc);
    drawRewards(item, row.reward, false);
    drawButton(item, status);
    item.setPage('c_lv', isLocked);
    item.getChild('text_tips').text = isLocked ? TemplateReader.getLanguageById2(FROM_LEVEL_TEXT, row.lv) : '';
    const button = item.getChild('btn_ok');
    // The goal is reached, but the player's level is too low for the reward: hide the button.
    button.visible = !isReached || !isLocked;
    button.touchable = status !== TAKEN;
    button.offAll(this);
    button.onClick(this, this.press, [row, status]);
    if (this.MissionID === row.id) flyFromRow(item, row.reward);
  }

  private press(row: KillRow, status: number): void {
    if (status === CLAIMABLE) TaskLogic.sendCityorBattleReward(this.kind, row.id);
    else openTaskPanel(row, this);
  }

  /** The claimed row keeps its place until its rewards have been animated. */
  private showClaimed({ type, index }: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
    if (type === this.kind) {
      this.MissionID = index;
      this.view.getChild('lst_rewards').numItems = this.listed.length;
      this.MissionID = NONE;
    }
    timer.once(FLIGHT_MS, this, this.refresh);
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_rewards').numItems = 0;
  }
}
