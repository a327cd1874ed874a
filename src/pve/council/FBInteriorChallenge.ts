import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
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
import { TurnOverData } from '../turnOver/TurnOverData';
import { NO_TEAM_FITS_TEXT, orderSweeps } from './councilOrders';
import { ANY_FUNCTION, FBInteriorLogic, type InteriorRow } from './FBInteriorLogic';
import { interiorModes, MODE_CHANGES, ModePart } from './interiorModes';
import { FBInteriorID } from './interiorRules';

const DONE_OF_TEXT = 919001;
const ALL_FUNCTIONS = 0;
const TABS = ['btn_tab1', 'btn_tab2', 'btn_tab3'] as const;
const STATE_ORDER = [TaskState.REACHED, TaskState.OPEN, TaskState.CLAIMED];
/** Page of `notice` for an entry that is no event: it neither runs nor is announced. */
const NO_EVENT_PAGE = 2;

/** Pages of `c_show`: the periods that have a tab. */
enum TabsPage {
  ALL,
  DAY_AND_WEEK,
  DAY_AND_SEASON,
  ONLY_DAY,
}

/** The sweeps (victories without a battle) that would complete a challenge task. */
interface TaskSweeps {
  /** Id of the mode in the table `FB_INTERIOR`. */
  id: number;
  sweeps: number;
  /** Price in gold for missing attempts, and for reward cards if they are turned over. */
  cost: number;
  /** Whether `sweeps` is more than the player can make today. */
  exceedsToday: boolean;
}

/** Challenge tasks of all game modes, with buttons that complete them by sweeps (victories without a battle). */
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
    if (!this.hasTab(period)) {
      // Selects the tab for today, which all modes have. Its `change` event calls `showTasks` again.
      view.setPage('c_tab', Period.DAY);
      return;
    }
    this.tasks = isAllSelected
      ? this.nextTasks(period)
      : sortByState(ChallengeTaskData.inst.getMapInfo(selectedFunction, period));
    view.getChild('lis_item').numItems = this.tasks.length;
    view.getChild('text_num_day').text = view.getChild('text_num_week').text = this.progressOf(period);
    this.showRedDots();
  }

  private hasTab(period: Period): boolean {
    return this.isAllSelected || period === Period.DAY || this.hasTasks(period);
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

  /** Marks the periods in which the player can claim a reward, and enables the button that claims all of them. */
  private showRedDots(): void {
    const { view, period, selectedFunction } = this;
    const canClaimIn = (each: Period) => canClaimReward(selectedFunction, each);
    TABS.forEach((name, each: Period) => view.getChild(name).showRedPoint(canClaimIn(each)));
    const claimButton = view.getChild('btn_ok');
    claimButton.enabled = canClaimIn(period);
    claimButton.showRedPoint(claimButton.enabled);
  }

  /**
   * The next challenge task of each mode. Tasks with an unclaimed reward come first, then those that sweeps (victories
   * without a battle) can complete.
   */
  private nextTasks(period: Period): ChallengeTask[] {
    const nextTasks = this.functions.flatMap((id) => {
      const tasks = sortByState(ChallengeTaskData.inst.getMapInfo(id, period));
      const task = tasks.find(({ state }) => state !== TaskState.CLAIMED) ?? tasks.at(-1);
      return task ? [task] : [];
    });
    return nextTasks.sort((a, b) => orderOf(a) - orderOf(b) || a.row.funid - b.row.funid);
  }

  private progressOf(period: Period): string {
    const { selectedFunction } = this;
    if (this.isAllSelected) return this.completedText(period);
    // This window shows no progress text for the tower.
    return selectedFunction === FunctionManageIdx.HOME_TOWER ? '' : challengeProgress(selectedFunction, period);
  }

  /** Text such as "Done: 2/7": in how many of the modes the player has completed all tasks. */
  private completedText(period: Period): string {
    const taskLists = this.functions
      .map((id) => ChallengeTaskData.inst.getMapInfo(id, period))
      .filter(({ length }) => length);
    const completed = taskLists.filter((tasks) => tasks.every(({ state }) => state !== TaskState.OPEN));
    return TemplateReader.getLanguageById2(DONE_OF_TEXT, completed.length, taskLists.length);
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

const sortByState = (tasks: ChallengeTask[]) =>
  STATE_ORDER.flatMap((state) => tasks.filter((task) => task.state === state));

/** Order of a task in the list: by its state, then by whether sweeps can complete it today, later or never. */
function orderOf(task: ChallengeTask): number {
  const taskSweeps = sweepsFor(task);
  const orderOfSweeps = !taskSweeps ? 2 : Number(taskSweeps.exceedsToday);
  return 3 * STATE_ORDER.indexOf(task.state) + orderOfSweeps;
}

/**
 * Number of sweeps (victories without a battle) that complete an open task, with their price; null if the player cannot
 * sweep the task's mode.
 */
function sweepsFor({ row, goal, value: progress, state }: ChallengeTask): TaskSweeps | null {
  const mode = FBInteriorLogic.rows.find(({ funId }) => funId === row.funid);
  if (state !== TaskState.OPEN || !mode || !FBInteriorLogic.isMopupFun(mode.id)) return null;
  const { id } = mode;
  const sweeps = Math.ceil((goal - progress) / progressPerSweep(mode));
  return { id, sweeps, cost: priceOf(id, sweeps), exceedsToday: sweeps > mostSweepsToday(id) };
}

/** How far one sweep advances the tasks of a mode. Tasks of the treasure hunt count the points of power it uses up. */
const progressPerSweep = ({ id, funId }: InteriorRow): number =>
  funId === FunctionManageIdx.INSTANCE_XB ? powerPerSweep(FBInteriorLogic.stageOf(id)) : 1;

/** How often a mode can be swept today if the player buys all attempts. Tasks don't count elite stages. */
function mostSweepsToday(id: number): number {
  const withPurchases = true;
  return FBInteriorLogic.getSurplusValue(id, ModePart.NORMAL_STAGES, withPurchases);
}

/** Gold for a number of sweeps: for missing attempts, and for the reward cards if the player wants them turned over. */
function priceOf(id: number, sweeps: number): number {
  const turnsCards = id === FBInteriorID.SCDB && FBInteriorLogic.turnsAllCards;
  const cardsPrice = turnsCards ? TurnOverData.getAllCost(sweeps) : 0;
  return FBInteriorLogic.getBuyCost(id, purchasesFor(id, sweeps)) + cardsPrice;
}

/** Points of power that a sweep of these ruins in the treasure hunt uses up. */
const powerPerSweep = (ruins: number): number =>
  TemplateReader.getTemplateById(TemplateReader.FB_DRUM, ruins)?.swapsteps ?? 1;

/** How many attempts the player has to buy to sweep a mode `wantedSweeps` times; at most as many as are still sold today. */
function purchasesFor(id: number, wantedSweeps: number): number {
  const mode = interiorModes.get(id)!;
  const stage = FBInteriorLogic.stageOf(id);
  const mostPurchases = FBInteriorLogic.getSurplusBuyValue(id);
  // In most modes, each purchase adds one sweep. The others have the function `wantedSweeps`.
  const sweepsAfter = (purchases: number) =>
    mode.sweeps?.(stage, purchases) ?? FBInteriorLogic.getSurplusValue(id, ModePart.NORMAL_STAGES) + purchases;
  let purchases = 0;
  while (purchases < mostPurchases && sweepsAfter(purchases) < wantedSweeps) purchases++;
  return purchases;
}

/** Requests the sweeps that complete a task, or tells the player why they are not possible. */
function onClickMopup({ id, sweeps, cost, exceedsToday }: TaskSweeps): void {
  if (exceedsToday) prompt(Text.NO_ATTEMPT_LEFT);
  else if (!FBInteriorLogic.isActive) prompt(Text.PRIVILEGE_IS_OVER);
  else if (!FBInteriorLogic.isMopup(id)) prompt(Text.NOTHING_TO_SWEEP);
  else {
    const request = FBInteriorLogic.mopupText(id, [sweeps]);
    if (request) orderSweeps(cost, { [id]: request });
    else prompt(NO_TEAM_FITS_TEXT);
  }
}
