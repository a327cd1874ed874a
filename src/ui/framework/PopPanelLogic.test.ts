/*
 * Checks the rate limit of unasked pop-ups with a fake player clock and a fake panel manager, from
 * the first three through the wait to the reset at logout.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { MINUTE } from '../../core/day';
import { PopPanelLogic } from './PopPanelLogic';
import { partOf } from '../../core/testing/partOf';

it('opens three pop-ups after a login, and further ones only after five minutes', () => {
  const waiting: number[] = [];
  const player = { time: 1_700_000_000 };
  ManageBasis.CharData = partOf(player);
  ManageBasis.PanelManage = partOf({
    showUnasked: () => {},
    successivelyDelete: () => {},
    // `pop` calls this for the first pop-up too, so `waiting` lists each admitted id.
    successivelyShowPanel: (_chain: number, id: number) => waiting.push(id),
  });
  const popUps = new PopPanelLogic();
  for (const id of [P.SERVER_MISSION_POP, P.LEGION_JOIN, P.WELFARE, P.SERVER_MISSION]) popUps.pop(true, id);
  expect(waiting).toEqual([P.SERVER_MISSION_POP, P.LEGION_JOIN, P.WELFARE]);

  expect(popUps.rateLimit.admitsAnother()).toBe(false);
  // The count stays at 3, so only the elapsed time, now over 300 seconds, can admit another.
  player.time += 6 * MINUTE;
  expect(popUps.rateLimit.admitsAnother()).toBe(true);
  popUps.rateLimit.countPopUp();
  expect(popUps.rateLimit.admitsAnother()).toBe(false);
  popUps.clearData();
  expect(popUps.rateLimit.admitsAnother(), 'after the next login').toBe(true);
});
