/*
 * Turns the seconds between the player's clock and the end of the privilege into one localized
 * text.
 */
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';

const PRIVILEGE_DAYS_TEXT = 108540;
const PRIVILEGE_TIME_TEXT = 108541;

/** Says how long the player still has the glory privilege; empty without it. */
export function privilegeTime(): string {
  const secondsLeft = ActivityPrivilegeLogic.inst.m_data.invalidTimeRYTX - CharData.time;
  if (secondsLeft <= 0) return '';
  // Days are rounded up: a day and a half gives 2, exactly one day gives 1. Anything shorter goes
  // through `frameTime`.
  return secondsLeft >= DAY
    ? TemplateReader.getLanguageById2(PRIVILEGE_DAYS_TEXT, Math.ceil(secondsLeft / DAY))
    : TemplateReader.getLanguageById2(PRIVILEGE_TIME_TEXT, ComFunConfig.frameTime(secondsLeft));
}
