import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { GloryState } from './privilegeRules';

// Texts about the glory privilege, which shortens building and research. Names with `RYTX` belong to it.

const RUNNING_TEXT = 1106005;
const OVER_TEXT = 1106006;
const TRIAL_LEFT_TEXT = 108544;
const TIME_LEFT_TEXT = 108539;

/**
 * Says how long the player still has the glory privilege: in days, but on the last day and during the trial to the
 * second.
 */
export function getRYTXTimeText(): string {
  const { invalidTimeRYTX: end, stateRYTX } = ActivityPrivilegeLogic.inst.m_data;
  const secondsLeft = end - CharData.time;
  if (secondsLeft <= 0) return '';
  const isTrial = stateRYTX === GloryState.TRIAL;
  if (!isTrial && secondsLeft >= DAY) return TemplateReader.getLanguageById(Text.DAYS, Math.ceil(secondsLeft / DAY));
  return TemplateReader.getLanguageById(
    isTrial ? TRIAL_LEFT_TEXT : TIME_LEFT_TEXT,
    ComFunConfig.frameTime(secondsLeft),
  );
}

/** Text that says whether the trial is running or over. */
export function trialNews(): string {
  const isRunning = ActivityPrivilegeLogic.inst.m_data.stateRYTX === GloryState.TRIAL;
  return TemplateReader.getLanguageById(isRunning ? RUNNING_TEXT : OVER_TEXT);
}
