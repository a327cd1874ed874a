import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';

const HALF_SECOND = 500;

/** For developers: frames a second and the longest of the last ones, in a corner of the page. */
export function showFrameStatistics(): void {
  const line = document.createElement('div');
  line.style.cssText =
    'position:fixed;left:4px;top:4px;font:12px monospace;color:#fff;background:#000a;padding:2px 6px';
  document.body.append(line);
  timer.loop(HALF_SECOND, line, () => {
    const last = SysGameConfig.FRAME_PER_SEC.slice(-30);
    const average = last.reduce((sum, one) => sum + one, 0) / last.length;
    line.textContent = last.length
      ? `${Math.round(1000 / average)} fps, longest ${Math.round(Math.max(...last))} ms`
      : '';
  });
}
