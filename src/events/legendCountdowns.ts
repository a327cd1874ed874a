import { ComFunConfig } from '../core/ComFunConfig';
import { DAY, HOUR } from '../core/day';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { GodHeroLogic } from './GodHeroLogic';
import { Legends } from './godHeroRules';

// When legendary heroes and daily boxes appear on the field map.

const USUAL_HOUR = 8 * HOUR;

/** Countdown to the next weekly wave or to the end of the event; null after the end. */
export function legendCountdown(): string | null {
  const [time, text] = GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':').map(Number);
  const left = time - CharData.time;
  return left < 0 ? null : TemplateReader.getLanguageById2(text as TextId, ComFunConfig.frameTime(left));
}

/** Time at which the next daily boxes appear, in server seconds. */
export function nextBoxes(now = CharData.time): number {
  const [first] = TemplateReader.getTemplateByTextField(TemplateReader.GODHERO, 'type', Legends.BOXES);
  const today = TimeUtil.getMidNightTime(now) + (first?.time ?? USUAL_HOUR);
  return today > now ? today : today + DAY;
}

/** Countdown to midnight, when today's boxes disappear, or to the next boxes. */
export function boxCountdown(): string {
  const isThere = GodHeroLogic.GodBox.length > 0;
  const time = isThere ? TimeUtil.getMidNightTime(CharData.time, 1) : nextBoxes();
  return TemplateReader.getLanguageById2(
    isThere ? Text.LEGENDS_END_IN : Text.LEGENDS_START_IN,
    ComFunConfig.frameTime(time - CharData.time),
  );
}
