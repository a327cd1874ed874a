import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { ResouMapData } from '../ResouMapData';

export enum Phase {
  PREPARES,
  FIGHTS,
  CLOSES,
  OVER,
}

/** Seconds after its opening at which preparation, fight and closing end. */
export function phaseEnds(): [ReadyTime: number, FightingTime: number, EndTime: number] {
  const [ready, fight, closing] = TemplateReader.getGameConfig(Setting.KING_WAR_PHASES).split(',').map(Number);
  return [ready, ready + fight, ready + fight + closing];
}

/** How far the king war is at a time, and how long that lasts. */
export function phaseAt(now: number, opening = ResouMapData.HegemonyShowTime): { phase: Phase; left: number } {
  const phase = phaseEnds().findIndex((end) => now < opening + end);
  return phase < 0 ? { phase: Phase.OVER, left: 0 } : { phase, left: opening + phaseEnds()[phase] - now };
}
