import { stage } from '../engine/Stage';

/** In what `getFrameLag` measures. */
enum SpanUnit {
  SECONDS = 1,
  FRAMES,
}

/** Shares of the normal frame rate. Above the first the game is smooth, above the second noticeably slower. */
const SMOOTH_SHARE = 0.8;
const SLOWED_SHARE = 0.6;

/** How much the frame rate has dropped. */
export enum FrameLag {
  NONE,
  NOTICEABLE,
  HEAVY,
}

function lagAt(shareOfNormalSpeed: number): FrameLag {
  if (shareOfNormalSpeed > SMOOTH_SHARE) return FrameLag.NONE;
  return shareOfNormalSpeed > SLOWED_SHARE ? FrameLag.NOTICEABLE : FrameLag.HEAVY;
}

/**
 * How much the frame rate has dropped lately. `frameDurations` are those of the last frames in milliseconds, `span` is the
 * measured time, in seconds or in frames (`mode`).
 */
export function getFrameLag(
  frameDurations: readonly number[],
  span: number,
  mode: number = SpanUnit.SECONDS,
): FrameLag {
  const isKnownMode = mode in SpanUnit;
  // Some test pages draw nothing, so their frame rate means nothing.
  if (!isKnownMode || !stage.drawing) return FrameLag.NONE;
  const framesPerSecond = stage.frameRate === 'slow' ? 30 : 60;
  const wantedFrames = mode === SpanUnit.SECONDS ? span * framesPerSecond : span;
  const measuredFrames = Math.min(wantedFrames, frameDurations.length);
  // Until frames were measured, expect a slow device.
  if (!measuredFrames) return FrameLag.HEAVY;
  const averageMs = frameDurations.slice(-measuredFrames).reduce((sum, ms) => sum + ms, 0) / measuredFrames;
  const normalMs = 1000 / framesPerSecond;
  return lagAt(normalMs / averageMs);
}
