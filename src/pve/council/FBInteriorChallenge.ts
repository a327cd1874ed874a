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
import { ANY_FUNCTION, FBInteriorLogic } from './FBInteriorLogic';
import { interiorModes, MODE_CHANGES } from './interiorModes';
import { countFields, FBInteriorID } from './interiorRules';

const DONE_OF_TEXT = 919001;
const ALL_FUNCTIONS = 0;
const TABS = ['btn_tab1', 'btn_tab2', 'btn_tab3'] as const;
const STATE_ORDER = [TaskState.REACHED, TaskState.OPEN, TaskState.CLAIMED];

/** The sweeps (victories without a battle) that would complete a challenge task. */
interface TaskSweeps {
  id: number;
  sweeps: number;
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const withTasks = TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE).map(({ funid }) => funid);
    const open = [...new Set(withTasks)].filter((id) => FunctionManage.inst.IsOpen(id)).sort((a, b) => a - b);
    this.m_aryFunID = open.length ? [ALL_FUNCTIONS, ...open] : [];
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

  private get period(): Period {
    return this.view.getController('c_tab').selectedIndex;
  }

  private get functions(): number[] {
    return this.selectedFunction === ALL_FUNCTIONS ? this.m_aryFunID.slice(1) : [this.selectedFunction];
  }

  private showTasks(): void {
    const { view, selectedFunction } = this;
    const has = (period: Period) =>
      this.functions.some((id) => ChallengeTaskData.inst.getMapInfo(id, period).length > 0);
    view.setPage('c_show', selectedFunction === ALL_FUNCTIONS ? 0 : has(Period.WEEK) ? 1 : has(Period.SEASON) ? 2 : 3);
    if (selectedFunction !== ALL_FUNCTIONS && this.period !== Period.DAY && !has(this.period)) {
      // The controller's `change` event calls `showTasks` again.
      view.setPage('c_tab', Period.DAY);
      return;
    }
    const { period } = this;
    this.tasks =
      selectedFunction === ALL_FUNCTIONS
        ? this.summary(period)
        : sortByState(ChallengeTaskData.inst.getMapInfo(selectedFunction, period));
    view.getChild('lis_item').numItems = this.tasks.length;
    view.getChild('text_num_day').text = view.getChild('text_num_week').text = this.progressOf(period);
    const red = (kind: Period) =>
      FBInteriorLogic.isShowRedDot_Challenge(
        selectedFunction === ALL_FUNCTIONS ? ANY_FUNCTION : selectedFunction,
        kind,
      );
    TABS.forEach((name, kind) => view.getChild(name).showRedPoint(red(kind)));
    const claim = view.getChild('btn_ok');
    claim.enabled = red(period);
    claim.showRedPoint(claim.enabled);
  }

  /**
   * The next challenge task of each mode. Tasks with an unclaimed reward come first, then those that sweeps (victories
   * without a battle) can complete.
   */
  private summary(period: Period): ChallengeTask[] {
    const nextTasks = this.functions.flatMap((id) => {
      const tasks = sortByState(ChallengeTaskData.inst.getMapInfo(id, period));
      const task = tasks.find(({ state }) => state !== TaskState.CLAIMED) ?? tasks.at(-1);
      return task ? [task] : [];
    });
    const rank = (task: ChallengeTask) => {
      const rush = task.state === TaskState.OPEN ? sweepsFor(task) : null;
      return STATE_ORDER.indexOf(task.state) * 3 + (!rush ? 2 : rush.exceedsToday ? 1 : 0);
    };
    return nextTasks.sort((a, b) => rank(a) - rank(b) || a.row.funid - b.row.funid);
  }

  private progressOf(period: Period): string {
    const { selectedFunction: chosen } = this;
    if (chosen === ALL_FUNCTIONS) return this.completedText(period);
    // This window shows no progress text for the tower.
    return chosen === FunctionManageIdx.HOME_TOWER ? '' : challengeProgress(chosen, period);
  }

  private completedText(period: Period): string {
    const taskLists = this.functions
      .map((id) => ChallengeTaskData.inst.getMapInfo(id, period))
      .filter(({ length }) => length);
    const done = taskLists.filter((tasks) => tasks.every(({ state }) => state !== TaskState.OPEN));
    return TemplateReader.getLanguageById2(DONE_OF_TEXT, done.length, taskLists.length);
  }

  private drawFunction(index: number, item: UiOf<'ImperialHouse/Win_challenge.lst_fun_item'>): void {
    const id = this.m_aryFunID[index];
    item.setPage('notice', 2);
    item.getChild('title').text =
      id === ALL_FUNCTIONS
        ? TemplateReader.getLanguageById(Text.ALL)
        : (FunctionManage.inst.getMixFunctionTm(id)?.name ?? '');
    item.showRedPoint(FBInteriorLogic.isShowRedDot_Challenge(id === ALL_FUNCTIONS ? ANY_FUNCTION : id));
    item.offAll(this);
    item.onClick(this, () => {
      this.selectedFunction = id;
      this.refresh();
      this.showFromTop();
    });
  }

  private drawTask(index: number, item: UiOf<'ImperialHouse/Win_challenge.lis_item_item'>): void {
    const task = this.tasks[index];
    const rush = task.state === TaskState.OPEN ? sweepsFor(task) : null;
    drawChallenge(item, task);
    item.setPage('c_rush', rush ? 1 : 0);
    item.getChild('z_money').visible = !!rush?.cost;
    item.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    item.getChild('text_cost').text = String(rush?.cost ?? 0);
    const push = item.getChild('btn_push');
    push.offAll(this);
    if (!rush) return;
    push.title = TemplateReader.getLanguageById2(Text.SWEEP_TIMES, rush.sweeps);
    push.onClick(this, onClickMopup, [rush]);
  }

  private claimAll(): void {
    const reached = this.functions
      .flatMap((id) => ChallengeTaskData.inst.getMapInfo(id, this.period))
      .filter(({ state }) => state === TaskState.REACHED);
    if (reached.length) ChallengeTaskLogic.sendMissionGetChallengeRawReq(...reached.map(({ row }) => row.id));
  }
}

const sortByState = (tasks: ChallengeTask[]) =>
  STATE_ORDER.flatMap((state) => tasks.filter((task) => task.state === state));

/**
 * Number of sweeps (victories without a battle) that complete a task, with their price; null if the mode cannot be
 * swept here.
 */
function sweepsFor({ row: { funid }, goal, value }: ChallengeTask): TaskSweeps | null {
  const modeRow = FBInteriorLogic.rows.find(({ funId }) => funId === funid);
  if (!modeRow || !FBInteriorLogic.isMopupFun(modeRow.id)) return null;
  const { id } = modeRow;
  const mode = interiorModes.get(id)!;
  const isPower = funid === FunctionManageIdx.INSTANCE_XB;
  const stage = FBInteriorLogic.stageOf(id);
  const perSweep = isPower ? (TemplateReader.getTemplateById(TemplateReader.FB_DRUM, stage)?.swapsteps ?? 1) : 1;
  const sweeps = Math.ceil((goal - value) / perSweep);
  const most = FBInteriorLogic.getSurplusBuyValue(id);
  const sweepsAfter = (purchases: number) =>
    mode.sweeps?.(stage, purchases) ?? FBInteriorLogic.getSurplusValue(id, 0) + purchases;
  let purchases = 0;
  while (purchases < most && sweepsAfter(purchases) < sweeps) purchases++;
  const cards = id === FBInteriorID.SCDB && FBInteriorLogic.turnsAllCards ? TurnOverData.getAllCost(sweeps) : 0;
  const cost = FBInteriorLogic.getBuyCost(id, purchases) + cards;
  return { id, sweeps, cost, exceedsToday: sweeps > FBInteriorLogic.getSurplusValue(id, 0, true) };
}

function onClickMopup({ id, sweeps, cost, exceedsToday: isTooMuch }: TaskSweeps): void {
  if (isTooMuch) prompt(Text.NO_ATTEMPT_LEFT);
  else if (!FBInteriorLogic.isActive) prompt(Text.PRIVILEGE_IS_OVER);
  else if (!FBInteriorLogic.isMopup(id)) prompt(Text.NOTHING_TO_SWEEP);
  else {
    const text = FBInteriorLogic.mopupText(
      id,
      countFields(id).map((_field, part) => (part ? 0 : sweeps)),
    );
    if (text) orderSweeps(cost, { [id]: text });
    else prompt(NO_TEAM_FITS_TEXT);
  }
}
