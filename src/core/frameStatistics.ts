import { timer } from '../engine/Timers';
import { SysGameConfig } from './SysGameConfig';

const REFRESH_EVERY_MS = 500;
let overlay: HTMLElement | null = null;

/** For developers: shows the frames per second and the longest recent frame in a corner of the page. */
export function showFrameStatistics(): void {
  hideFrameStatistics();
  const shown = (overlay = document.createElement('div'));
  shown.style.cssText =
    'position:fixed;left:4px;top:4px;font:12px monospace;color:#fff;background:#000a;padding:2px 6px';
  document.body.append(shown);
  timer.loop(REFRESH_EVERY_MS, shown, () => {
    const last = SysGameConfig.FRAME_PER_SEC.slice(-30);
    const average = last.reduce((sum, one) => sum + one, 0) / last.length;
    shown.textContent = last.length
      ? `${Math.round(1000 / average)} fps, longest ${Math.round(Math.max(...last))} ms`
      : '';
  });
}

export function hideFrameStatistics(): void {
  if (!overlay) return;
  timer.clearAll(overlay);
  overlay.remove();
  overlay = null;
}
