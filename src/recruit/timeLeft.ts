/*
 * Formats the time until an event ends as display text; a missing event or an end time already
 * past counts as 0.
 */
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';

const ENDS_IN = 108343;

/** How long the event of a page still runs. */
export function timeLeft(event: ActivityInfo | null): string {
  return TemplateReader.getLanguageById(ENDS_IN, [
    ComFunConfig.frameTime(Math.max((event?.endTime ?? 0) - ManageBasis.CharData.time, 0)),
  ]);
}
