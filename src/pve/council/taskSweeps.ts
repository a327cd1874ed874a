import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { type ChallengeTask, TaskState } from '../challengeTasks/ChallengeTaskData';
import { TurnOverData } from '../turnOver/TurnOverData';
import { NO_TEAM_FITS_TEXT, orderSweeps } from './councilOrders';
import { FBInteriorLogic, type InteriorRow } from './FBInteriorLogic';
import { interiorModes, ModePart } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { turnsAllCards, mopupText } from './interiorSweeps';

// Completes challenge tasks by sweeps (victories without a battle): how many a task needs, what they cost, and the
// request.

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

/**
 * Number of sweeps (victories without a battle) that complete an open task, with their price; null if the player cannot
 * sweep the task's mode.
 */
export function sweepsFor({ row, goal, value: progress, state }: ChallengeTask): TaskSweeps | null {
  const mode = FBInteriorLogic.rows.find(({ funId }) => funId === row.funid);
  if (state !== TaskState.OPEN || !mode || !FBInteriorLogic.isMopupFun(mode.id)) return null;
  const { id } = mode;
  const sweeps = Math.ceil((goal - progress) / progressPerSweep(mode));

  // Tasks don't count elite stages. The player can buy all attempts that are sold today.
  const withPurchases = true;
  const mostSweepsToday = FBInteriorLogic.getSurplusValue(id, ModePart.NORMAL_STAGES, withPurchases);
  return { id, sweeps, cost: priceOf(id, sweeps), exceedsToday: sweeps > mostSweepsToday };
}

/** How far one sweep advances the tasks of a mode. Tasks of the treasure hunt count the points of power it uses up. */
function progressPerSweep({ id, funId }: InteriorRow): number {
  if (funId !== FunctionManageIdx.INSTANCE_XB) return 1;
  const ruins = FBInteriorLogic.sweptStage(id);
  return TemplateReader.getTemplateById(TemplateReader.FB_DRUM, ruins)?.swapsteps ?? 1;
}

/** Gold for a number of sweeps: for missing attempts, and for the reward cards if the player wants them turned over. */
function priceOf(id: number, sweeps: number): number {
  const turnsCards = id === FBInteriorID.SCDB && turnsAllCards();
  const cardsPrice = turnsCards ? TurnOverData.getAllCost(sweeps) : 0;
  return FBInteriorLogic.getBuyCost(id, purchasesFor(id, sweeps)) + cardsPrice;
}

/**
 * How many attempts the player has to buy to sweep a mode `wantedSweeps` times; at most as many as are still sold
 * today.
 */
function purchasesFor(id: number, wantedSweeps: number): number {
  const mode = interiorModes.get(id)!;
  const stage = FBInteriorLogic.sweptStage(id);
  const mostPurchases = FBInteriorLogic.getSurplusBuyValue(id);
  // In most modes, each purchase adds one sweep. The others have the function `wantedSweeps`.
  const sweepsAfter = (purchases: number) =>
    mode.sweeps?.(stage, purchases) ?? FBInteriorLogic.getSurplusValue(id, ModePart.NORMAL_STAGES) + purchases;
  let purchases = 0;
  while (purchases < mostPurchases && sweepsAfter(purchases) < wantedSweeps) purchases++;
  return purchases;
}

/** Requests the sweeps that complete a task, or tells the player why they are not possible. */
export function onClickMopup({ id, sweeps, cost, exceedsToday }: TaskSweeps): void {
  if (exceedsToday) prompt(Text.NO_ATTEMPT_LEFT);
  else if (!FBInteriorLogic.hasPrivilege) prompt(Text.PRIVILEGE_IS_OVER);
  else if (!FBInteriorLogic.isMopup(id)) prompt(Text.NOTHING_TO_SWEEP);
  else {
    const request = mopupText(id, [sweeps]);
    if (request) orderSweeps(cost, { [id]: request });
    else prompt(NO_TEAM_FITS_TEXT);
  }
}
