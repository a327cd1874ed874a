import { expect, it } from 'vitest';
import { SysGameConfig } from '../core/SysGameConfig';
import { stage } from '../engine/Stage';
import { MyGame } from './MyGame';

it.each([
  ['slow frames', 40, 1],
  ['a device that slept', 60_000, 0],
  ['a hidden page', 1000, 0],
])('tells slow frames from pauses: %s', (_what, ms, slowed) => {
  SysGameConfig.FRAME_PER_SEC.length = 0;
  const pass = (frames: number, elapsed: number) => {
    for (let i = 0; i < frames; i++) {
      stage.lastFrameMs = elapsed;
      MyGame.prototype.onTimeFrame();
    }
  };
  pass(600, 16);
  pass(200, ms);
  expect(Math.sign(SysGameConfig.getFrameLag(10))).toBe(slowed);
});
