import { ActivityDefineType } from '../core/ActivityDefineType';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { firstWave, Legends, wavesAt } from './godHeroRules';

// Legendary heroes appear on the field map in waves. Windows and the event dialog count down to the next wave.

const NEXT_WAVE_TEXT = 1106042;
/** Time in the countdown after the end of the hunt. */
const OVER = -1;

/**
 * Countdown to the next wave of legendary heroes or, after the last one, to the end of the hunt. Format: "time:text
 * id:leader of the latest wave". The time is -1 after the end, and the leader is missing before the first wave.
 */
export function timeOfNextWave(type: Legends, chapter: number): string {
  const { start, end } = timesOfHunt(type, chapter);
  const waves = TemplateReader.getTemplateArray(TemplateReader.GODHERO);
  const [latestWave, nextWave] = wavesAt(waves, type, CharData.time - start);
  if (!latestWave) {
    // The first wave of the weekly hunt appears at its start.
    if (type === Legends.WEEKLY) return countdown(start, Text.PHASE_STARTS_IN);
    const secondsUntilWave = TemplateReader.getTemplateById(TemplateReader.GODHERO, firstWave(type))?.time ?? 0;
    return countdown(start + secondsUntilWave, Text.LEGENDS_START_IN);
  }
  const [leader] = latestWave.instanceids.split(',');
  if (nextWave) return countdown(start + nextWave.time, NEXT_WAVE_TEXT, leader);
  const isOver = end < CharData.time;
  return countdown(isOver ? OVER : end, Text.LEGENDS_END_IN, leader);
}

/** Times of the weekly hunt (0 while it is not announced) or of the hunt in a chapter of the server missions. */
function timesOfHunt(type: Legends, chapter: number): { start: number; end: number } {
  if (type === Legends.WEEKLY) {
    const activity = ManageBasis.ActivityLogic.getDataByDefineType(ActivityDefineType.GOD_HERO);
    return { start: activity?.startTime ?? 0, end: activity?.endTime ?? 0 };
  }
  const missions = ManageBasis.classes.ServerMissionLogic.inst;
  return { start: missions.getChapterStarTime(chapter), end: missions.getChapterEndTime(chapter) };
}

/** Writes a countdown as "time:text id" or "time:text id:leader". */
const countdown = (time: number, textId: number, ...leader: string[]): string => [time, textId, ...leader].join(':');
