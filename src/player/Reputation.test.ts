/*
 * Plays a gain in experience on the reputation page and samples the bar twice, so that a jump
 * straight to the new value fails as surely as a bar that stops short.
 */
import { expect, it } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { root } from '../engine/ui/UiRoot';
import '../items/register';
import '../hero/register';
import { startPanels } from '../ui/framework/testing/panels';
import './register';
import { Reputation } from './Reputation';
import { ReputationLogic } from './ReputationLogic';
import './testing/player';

it('the experience bar moves to its new value, even if the bag changes at the same time', () => {
  const world = startPanels();
  ReputationLogic.recvGetInfo({ nowLv: 1, nowExp: 0 });
  const page = new Reputation();
  root.addChildAt(page, 0);
  page.onDisplay();
  const bar = page.view.getChild('com_bar').getChild('bar_1');
  const valueAfter = (ms: number) => {
    world.advance(ms, 50);
    return bar.value;
  };
  // No time is advanced between these two calls, so the bar has not moved on when the gain
  // arrives.
  GameEventManager.event(GameEventType.BAG_UPDATE);
  ReputationLogic.recvUpgradePrestige({ nowLv: 1, nowExp: 10 });
  const rising = valueAfter(200);
  expect(rising).toBeGreaterThan(0);
  expect(rising).toBeLessThan(10);
  // Time adds up across calls: this reads the bar 700 ms after the gain.
  expect(valueAfter(500)).toBe(10);
});
