import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { LegionData } from '../../legion/LegionData';
import { orderSweeps, sweepCost, NO_TEAM_FITS_TEXT } from './councilOrders';
import { type InteriorRow, FBInteriorLogic } from './FBInteriorLogic';
import { interiorModes } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { lastCardChoice, turnsAllCards, getMopupInfo } from './interiorSweeps';

// Sweeps of the war council: rewards of a game mode without a battle.

const EXPERIENCE_LOST_TEXT = 919012;

/**
 * Sweeps a mode, or opens it if the player has not come far enough to sweep it. For the hero trials, he is first
 * asked about the reward cards.
 */
export function onClickOK(row: InteriorRow): void {
  const { id } = row;
  if (lacksLegion(id)) {
    prompt(Text.NO_LEGION);
    return;
  }
  const hasProgress = FBInteriorLogic.isMopupFun(id);
  if (!hasProgress) {
    ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param);
    return;
  }
  const refusal = refusalOf(row);
  if (refusal) {
    prompt(refusal);
    return;
  }
  const asksForCards = id === FBInteriorID.SCDB && !lastCardChoice().doesNotAskAgain;
  if (asksForCards)
    openPanel(PanelManageIdx.FB_INTERIOR_CARD_SET, { okHandler: (turnsCards: boolean) => sweep(row, turnsCards) });
  else confirmLoss([row], () => sweep(row, turnsAllCards()));
}

/** Id of the text that says why a mode cannot be swept now; 0 if it can. */
function refusalOf(row: InteriorRow): TextId {
  const { id } = row;
  if (!FBInteriorLogic.hasPrivilege) return Text.PRIVILEGE_IS_OVER;
  const attemptsWithPurchases = FBInteriorLogic.getSurplusValue(id, undefined, true);
  // The player gets new sweeps of "breaking the ranks" (`BZLL`) during the day, so "no attempt left" would be wrong.
  if (attemptsWithPurchases <= 0) return id === FBInteriorID.BZLL ? Text.NOTHING_TO_SWEEP : Text.NO_ATTEMPT_LEFT;
  return FBInteriorLogic.canRequestSweeps(row) ? 0 : Text.NOTHING_TO_SWEEP;
}

/** Requests the sweeps of one mode. `turnsCards`: turns over all reward cards of the hero trials. */
function sweep(row: InteriorRow, turnsCards: boolean): void {
  const settings = FBInteriorLogic.canRequestSweeps(row) ? getMopupInfo(row.id, turnsCards) : '';
  const lacksTeam = settings === null;
  if (settings) orderSweeps(sweepCost(row, turnsCards), { [row.id]: settings });
  else prompt(lacksTeam ? NO_TEAM_FITS_TEXT : Text.NOTHING_TO_SWEEP);
}

/** Sweeps all modes at once. `cost` returns the price in gold of all sweeps together. */
export function onClickSweep(rows: InteriorRow[], cost: () => number): void {
  if (!FBInteriorLogic.hasPrivilege) prompt(Text.PRIVILEGE_IS_OVER);
  else confirmLoss(rows, () => sendMopup(rows, cost()));
}

/** Requests the sweeps of all modes that can be swept now. Modes for which no team is left are skipped. */
function sendMopup(rows: InteriorRow[], cost: number): void {
  const settings: Record<number, string> = {};
  for (const row of rows) {
    const text = FBInteriorLogic.canRequestSweeps(row) ? getMopupInfo(row.id) : null;
    if (text) settings[row.id] = text;
  }
  const hasSweeps = Object.keys(settings).length > 0;
  if (hasSweeps) orderSweeps(cost, settings);
  else prompt(Text.NOTHING_TO_SWEEP);
}

/** Calls `onConfirm`. If the sweeps would give more experience than the player can get, asks him first. */
function confirmLoss(rows: InteriorRow[], onConfirm: () => void): void {
  const losesExperience = rows.some((row) => FBInteriorLogic.canRequestSweeps(row) && givesTooMuchExperience(row));
  if (!losesExperience) onConfirm();
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.INTERIOR_GWLR_EXP,
      content: TemplateReader.getLanguageById(EXPERIENCE_LOST_TEXT),
      okHandler: Callback.of(null, onConfirm),
    });
}

/** Whether the next sweeps of a mode would give more experience than the player can get. */
const givesTooMuchExperience = ({ id }: InteriorRow): boolean =>
  !!interiorModes.get(id)?.overflows?.(FBInteriorLogic.getMopupValue(id));

/** One mode is fought together with the player's legion. */
export const lacksLegion = (id: number) => id === FBInteriorID.JTSL && !LegionData.isHaveLegion();
