/*
 * Draws a small box that sums up the latest frame durations twice a second. `overlay` holds the
 * box and is also the key under which its timer runs, so hiding ends both.
 */
import { timer } from '../engine/Timers';
import { SysGameConfig } from './SysGameConfig';

const REFRESH_EVERY_MS = 500;
const MEASURED_FRAMES = 30;
let overlay: HTMLElement | null = null;

/** For developers: shows the frames per second and the longest recent frame in a corner of the page. */
export function showFrameStatistics(): void {
  // A repeated call replaces the box instead of adding a second one with its own timer.
  hideFrameStatistics();
  const box = (overlay = document.createElement('div'));
  box.style.cssText = 'position:fixed;left:4px;top:4px;font:12px monospace;color:#fff;background:#000a;padding:2px 6px';
  document.body.append(box);
  timer.loop(REFRESH_EVERY_MS, box, () => {
    const durations = SysGameConfig.FRAME_PER_SEC.slice(-MEASURED_FRAMES);
    const averageMs = durations.reduce((sum, ms) => sum + ms, 0) / durations.length;
    // Without durations the average would be 0 / 0. An average of 20 ms gives 50 fps.
    box.textContent = durations.length
      ? `${Math.round(1000 / averageMs)} fps, longest ${Math.round(Math.max(...durations))} ms`
      : '';
  });
}

export function hideFrameStatistics(): void {
  if (!overlay) return;
  timer.clearAll(overlay);
  overlay.remove();
  overlay = null;
}
