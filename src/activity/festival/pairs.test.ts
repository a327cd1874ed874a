/*
 * Plays the pairs game through its real panel in a headless world: cards are turned by clicks on
 * the list, and time passes only when a test advances it. `catchRequests` collects what is sent in
 * `sent`, and a test plays the server by raising an update event or by answering the claim itself.
 * The world is shared by the tests, so each must leave the panel closed for the next.
 */
import { recvGetReward } from '../claims';
import { beforeAll, expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import { Proto } from '../../proto/Proto';
import { isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { activities } from '../heldActivities';
import '../register';
import { CardState } from './ActivityHolidayGameInfo';
import { ActivityHolidayGameLogic as Game, IN_TIME } from './ActivityHolidayGameLogic';
import { runActivity } from '../testing/runActivity';

const PAIRS = 46;
const PANEL = PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD;
const CLAIM = Proto.API.ProtoActivity_ActivityGetActivityRewardReq;

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
});

/** Opens the game. `find` turns over both cards of a hero. */
function begin() {
  const activity = runActivity(PAIRS, { mapOtherInfo: { tempId: 1, every: 0, perfect: 0, refTime: 1 } });
  openPanel(PANEL, { tab: PAIRS });
  // `cards` and `find` keep to the board dealt at opening. A test that expects a new deal must
  // read `Game.HolidayCardGameInfo` again.
  const { cards } = Game.HolidayCardGameInfo!;
  const find = (pairOf: number, look = 3000) => {
    for (const { pos } of cards.filter(({ heroId }) => heroId === pairOf)) {
      // Positions of cards count from 1, rows of the list from 0.
      rowOf(viewOf(PANEL), 'lst_card', pos - 1).dispatch('click');
      world.advance(look);
    }
  };
  // Both cards of a pair carry the same hero, so the set reduces them to one entry per pair.
  return { activity, cards, find, heroes: [...new Set(cards.map(({ heroId }) => heroId))] };
}

const notifyChange = () => {
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: PAIRS }]);
  world.advance(100);
};

it('deals new cards when a new day begins, even if a pair was just found', () => {
  const { activity, find, heroes } = begin();
  // The short wait of 700 instead of 3000 brings the change of day right after the second card is
  // turned.
  find(heroes[0], 700);
  // `begin` started with 1; another `refTime` is what marks the new day here.
  activity.mapOtherInfo.refTime = 2;
  notifyChange();
  world.advance(3000);
  // Comparing the filtered list with an empty one makes a failure print the cards that are not
  // face down.
  expect(Game.HolidayCardGameInfo!.cards.filter(({ status }) => status !== CardState.BACK)).toEqual([]);
  ManageBasis.PanelManage.hidePanel(PANEL);
});

it('lets the player finish the game when the festival ends meanwhile', () => {
  // One hero is held back so that the festival can end with a single pair still on the board.
  const {
    cards,
    find,
    heroes: [last, ...others],
  } = begin();
  for (const hero of others) find(hero);
  expect(cards.filter(({ status }) => status !== CardState.GONE)).toHaveLength(2);
  activities.delete(PAIRS);
  notifyChange();
  expect(isShown(PANEL)).toBe(true);
  // The last pair must still send the claim, although the activity is no longer among the held
  // ones, and then close the panel. That is why this test does not hide it.
  find(last);
  expect(sent.at(-1)?.[1]).toEqual({ activityId: PAIRS, awardId: IN_TIME });
  expect(isShown(PANEL)).toBe(false);
});

// Both answers must lead to a new deal; only the paid one runs `recvGetReward`.
it.each([
  ['paid', () => Requests._received(CLAIM, 1, 1, () => recvGetReward({ activityId: PAIRS }))],
  ['refused', () => Requests._received(CLAIM, 1, 700, () => {})],
])(
  'deals a new board after the claim for a cleared board was %s, even if the server sends no new values',
  (_how, answer) => {
    const { find, heroes } = begin();
    const cleared = Game.HolidayCardGameInfo!;
    for (const hero of heroes) find(hero);
    // Compares identity: until the server answers, the cleared board has to stay the same object.
    expect(Game.HolidayCardGameInfo).toBe(cleared);
    answer();
    world.advance(1000);
    expect(Game.HolidayCardGameInfo!.cards.every(({ status }) => status === CardState.BACK)).toBe(true);
    expect(Game.HolidayCardGameInfo!.turnTimes).toBe(0);
    ManageBasis.PanelManage.hidePanel(PANEL);
  },
);
