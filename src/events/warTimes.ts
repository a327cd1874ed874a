import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';

const CLOSES_IN_TEXT = 601393;

/** Countdown to the next change of a war: its beginning, its end, or the time at which its results close. */
export function countDown(now: number, start: number, end: number, closes: number): string {
  const [text, time] =
    now < start
      ? [Text.WAR_STARTS_IN, start]
      : now < end
        ? [Text.WAR_ENDS_IN, end]
        : ([CLOSES_IN_TEXT, closes] as const);
  return TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.max(0, time - now)));
}
