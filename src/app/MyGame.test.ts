/*
 * Runs the timer methods that `MyGame` inherits on simulated time, without starting the game.
 * `count` advances a fake server clock and counts one event; the frame test feeds durations
 * through `stage` into the shared list in `SysGameConfig`, so it empties that list first.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { MyGame } from './MyGame';
import { partOf } from '../core/testing/partOf';

afterEach(() => {
  vi.restoreAllMocks();
});

/** Counts how often `type` is raised while the server's clock runs for `seconds` seconds, beginning at `from`. */
function count(type: GameEventType, from: number, seconds: number): number {
  // `Object.create` skips the constructor and the field initialisers, so both counters are set by
  // hand.
  const game: MyGame = Object.assign(Object.create(MyGame.prototype), { m_percentActIdx: 0, hour: 0 });
  const clock = { time: from };
  Object.assign(ManageBasis, { CharData: clock });
  const listener = vi.fn();
  GameEventManager.on(type, clock, listener);
  // The clock stops before `end`: 10 seconds give 10 calls of `onTime`.
  for (const end = from + seconds; clock.time < end; clock.time++) game.onTime();
  GameEventManager.off(type, clock, listener);
  return listener.mock.calls.length;
}

it.each([
  ['slow frames', 40, 1],
  ['a device that slept', 60_000, 0],
  ['a hidden page', 1000, 0],
])('counts slow frames, but no pauses: %s', (_what, ms, slowed) => {
  SysGameConfig.FRAME_PER_SEC.length = 0;
  const pass = (frames: number, elapsed: number) => {
    for (let i = 0; i < frames; i++) {
      stage.lastFrameMs = elapsed;
      MyGame.prototype.onTimeFrame();
    }
  };
  pass(600, 16);
  // Frames of 40 ms push out 200 of the 600 fast ones; those of 500 ms or more are not recorded.
  pass(200, ms);
  expect(Math.sign(SysGameConfig.getFrameLag(10))).toBe(slowed);
});

// With '0' each second is due, as 1 >= 0; 'never' and undefined become NaN, which no count
// reaches.
it.each([
  ['5', 2],
  ['0', 10],
  ['never', 0],
  [undefined, 0],
])('a setting of %s changes the offer %i times in ten seconds', (data, times) => {
  vi.spyOn(TemplateReader, 'getTemplateById').mockReturnValue(partOf({ data }));
  expect(count(GameEventType.EVENT_PUBLIC_TIMER_PERCENTACTUPDATE, 1e9, 10)).toBe(times);
});

it('raises the event at full hours of the server, also in time zones with half hours', () => {
  const noon = Date.UTC(2026, 0, 1, 12) / 1000;
  const strikes = (zone: number, at: number) => {
    GameConfig.serverZone = zone;
    return count(GameEventType.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR, at - 5, 10);
  };
  // At zone 5.5 the hour changes at 12:30 UTC, so noon raises nothing.
  expect([strikes(8, noon), strikes(5.5, noon), strikes(5.5, noon + 1800)]).toEqual([1, 0, 1]);
});
