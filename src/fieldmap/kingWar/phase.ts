import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { ResouMapData } from '../ResouMapData';

export enum Phase {
  PREPARES,
  FIGHTS,
  CLOSES,
  OVER,
}

/** Seconds from the opening of the war to the end of preparation, battle and closing phase. */
export function phaseEnds(): [ReadyTime: number, FightingTime: number, EndTime: number] {
  const [ready, fight, closing] = TemplateReader.getGameConfig(Setting.KING_WAR_PHASES).split(',').map(Number);
  return [ready, ready + fight, ready + fight + closing];
}

/** Phase of the king war at a time, and the seconds until the phase ends. */
export function phaseAt(now: number, opening = ResouMapData.HegemonyShowTime): { phase: Phase; left: number } {
  const phase = phaseEnds().findIndex((end) => now < opening + end);
  return phase < 0 ? { phase: Phase.OVER, left: 0 } : { phase, left: opening + phaseEnds()[phase] - now };
}
