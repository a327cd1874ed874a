import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CHALLENGE_CHANGES } from '../challengeTasks/challengeButton';
import { Period } from '../challengeTasks/challengeRules';
import { type ChallengeTask, ChallengeTaskData, TaskState } from '../challengeTasks/ChallengeTaskData';
import { ChallengeTaskLogic } from '../challengeTasks/ChallengeTaskLogic';
import { challengeProgress } from '../challengeTasks/challengeProgress';
import { drawChallenge } from '../challengeTasks/challengeRow';
import { ANY_FUNCTION, FBInteriorLogic } from './FBInteriorLogic';
import { MODE_CHANGES } from './interiorModes';
import { nextTasks, tasksOf, completedModesText } from './listedTasks';
import { onClickMopup, sweepsFor } from './taskSweeps';

const ALL_FUNCTIONS = 0;
const TABS = ['btn_tab1', 'btn_tab2', 'btn_tab3'] as const;
/** Page of `notice` for an entry that is no event: it neither runs nor is announced. */
const NO_EVENT_PAGE = 2;

/** Pages of `c_show`: the periods that have a tab. */
enum TabsPage {
  ALL,
  DAY_AND_WEEK,
  DAY_AND_SEASON,
  ONLY_DAY,
}

/**
 * Challenge tasks of all game modes, for example "Win 5 times today" in the hero trials. They are tasks for a day, a
 * week or a season. Buttons complete them by sweeps (victories without a battle), which `taskSweeps.ts` computes.
 *
 * The player selects a mode in the list at the side, and a period in the tabs above. `showTasks` lists the tasks for
 * both. Modes are given by their function ids.
 */
export class FBInteriorChallenge extends QF_Window<'ImperialHouse/Win_challenge'> {
  /** Function ids of the modes with tasks. The first entry, `ALL_FUNCTIONS`, shows the tasks of all modes. */
  private m_aryFunID: number[] = [];
  private selectedFunction = ALL_FUNCTIONS;
  private tasks: ChallengeTask[] = [];

  constructor() {
    super('ImperialHouse/Win_challenge');
    const { view } = this;
    view.getChild('lst_fun').setVirtual();
    view.getChild('lst_fun').setRenderer(this, this.drawFunction);
    view.getChild('lis_item').setVirtual();
    view.getChild('lis_item').setRenderer(this, this.drawTask);
    view.getChild('btn_ok').onClick(this, this.claimAll);
    view.getController('c_tab').on('change', this, this.showFromTop);
  }

  /** Lists the modes that have tasks and are open to the player. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const functionsWithTasks = TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE).map(
      ({ funid }) => funid,
    );
    const openFunctions = [...new Set(functionsWithTasks)]
      .filter((id) => FunctionManage.inst.IsOpen(id))
      .sort((a, b) => a - b);
    this.m_aryFunID = openFunctions.length ? [ALL_FUNCTIONS, ...openFunctions] : [];
    if (!this.m_aryFunID.includes(this.selectedFunction)) this.selectedFunction = ALL_FUNCTIONS;
    this.refresh();

    for (const change of MODE_CHANGES) GameEventManager.on(change, this, this.refreshSoon);
    for (const code of CHALLENGE_CHANGES) GameEventManager.onMsg(code, this, this.refreshSoon);
    return true;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
  }

  private refreshSoon(): void {
    timer.callLater(this, this.refresh);
  }

  private refresh(): void {
    const list = this.view.getChild('lst_fun');
    list.numItems = this.m_aryFunID.length;
    list.selectedIndex = this.m_aryFunID.indexOf(this.selectedFunction);
    this.showTasks();
  }

  /** Shows the tasks after a change of tab, scrolled to the first. */
  private showFromTop(): void {
    this.showTasks();
    if (this.tasks.length) this.view.getChild('lis_item').scrollToView(0);
  }

  /** The period of the selected tab. */
  private get period(): Period {
    return this.view.getController('c_tab').selectedIndex;
  }

  private get isAllSelected(): boolean {
    return this.selectedFunction === ALL_FUNCTIONS;
  }

  /** Function ids of the modes whose tasks are shown. */
  private get functions(): number[] {
    return this.isAllSelected ? this.m_aryFunID.slice(1) : [this.selectedFunction];
  }

  /** Shows the tasks of the selected mode and period. For all modes together, the next task of each mode. */
  private showTasks(): void {
    const { view, selectedFunction, isAllSelected } = this;
    view.setPage('c_show', this.tabsPage());
    const { period } = this;
    const hasTab = isAllSelected || period === Period.DAY || this.hasTasks(period);
    if (!hasTab) {
      // Selects the tab for today, which all modes have. Its `change` event calls `showTasks` again.
      view.setPage('c_tab', Period.DAY);
      return;
    }

    this.tasks = isAllSelected ? nextTasks(this.functions, period) : tasksOf(selectedFunction, period);
    view.getChild('lis_item').numItems = this.tasks.length;
    view.getChild('text_num_day').text = view.getChild('text_num_week').text = this.progressOf(period);

    // The red dots mark the periods in which the player can claim a reward. The button claims those of the shown
    // period.
    const canClaimIn = (each: Period) => canClaimReward(selectedFunction, each);
    TABS.forEach((name, each: Period) => view.getChild(name).showRedPoint(canClaimIn(each)));
    const claimButton = view.getChild('btn_ok');
    claimButton.enabled = canClaimIn(period);
    claimButton.showRedPoint(claimButton.enabled);
  }

  private hasTasks(period: Period): boolean {
    return this.functions.some((id) => ChallengeTaskData.inst.getMapInfo(id, period).length > 0);
  }

  /** The tabs for the selected mode. The tab for today is always there. */
  private tabsPage(): TabsPage {
    if (this.isAllSelected) return TabsPage.ALL;
    if (this.hasTasks(Period.WEEK)) return TabsPage.DAY_AND_WEEK;
    return this.hasTasks(Period.SEASON) ? TabsPage.DAY_AND_SEASON : TabsPage.ONLY_DAY;
  }

  /** The player's progress in the selected mode, or in all modes together. */
  private progressOf(period: Period): string {
    const { selectedFunction } = this;
    // This window shows no progress text for the tower.
    if (selectedFunction === FunctionManageIdx.HOME_TOWER) return '';
    return this.isAllSelected
      ? completedModesText(this.functions, period)
      : challengeProgress(selectedFunction, period);
  }

  /** Draws a mode in the list at the side. A tap shows its tasks. */
  private drawFunction(index: number, item: UiOf<'ImperialHouse/Win_challenge.lst_fun_item'>): void {
    const id = this.m_aryFunID[index];
    item.setPage('notice', NO_EVENT_PAGE);
    item.getChild('title').text =
      id === ALL_FUNCTIONS
        ? TemplateReader.getLanguageById(Text.ALL)
        : (FunctionManage.inst.getMixFunctionTm(id)?.name ?? '');
    item.showRedPoint(canClaimReward(id));
    item.offAll(this);
    item.onClick(this, () => {
      this.selectedFunction = id;
      this.refresh();
      this.showFromTop();
    });
  }

  /** Draws a task. If sweeps (victories without a battle) can complete it, a button offers them with their price. */
  private drawTask(index: number, item: UiOf<'ImperialHouse/Win_challenge.lis_item_item'>): void {
    const task = this.tasks[index];
    const taskSweeps = sweepsFor(task);
    drawChallenge(item, task);
    item.setPage('c_rush', !!taskSweeps);
    item.getChild('z_money').visible = !!taskSweeps?.cost;
    item.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    item.getChild('text_cost').text = String(taskSweeps?.cost ?? 0);

    const sweepButton = item.getChild('btn_push');
    sweepButton.offAll(this);
    if (!taskSweeps) return;
    sweepButton.title = TemplateReader.getLanguageById2(Text.SWEEP_TIMES, taskSweeps.sweeps);
    sweepButton.onClick(this, onClickMopup, [taskSweeps]);
  }

  /** Claims the rewards of all completed tasks of the shown modes and period. */
  private claimAll(): void {
    const reachedTasks = this.functions
      .flatMap((id) => ChallengeTaskData.inst.getMapInfo(id, this.period))
      .filter(({ state }) => state === TaskState.REACHED);
    if (reachedTasks.length) ChallengeTaskLogic.sendMissionGetChallengeRawReq(...reachedTasks.map(({ row }) => row.id));
  }
}

/** Whether the player can claim the reward of a task of this mode; for `ALL_FUNCTIONS`, of any mode. */
const canClaimReward = (id: number, period?: Period) =>
  FBInteriorLogic.isShowRedDot_Challenge(id === ALL_FUNCTIONS ? ANY_FUNCTION : id, period);
