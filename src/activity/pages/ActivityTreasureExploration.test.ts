/*
 * Takes the treasure hunt page through a dig whose reply comes late, reading the requests from
 * `sent` and moving time by hand. The page refuses digs and chapter changes while a request is
 * open and while the digging is played. The steps pass through both phases in turn, each relying
 * on the state before it.
 */
import { updateActivityBaseInfo } from '../receivedActivities';
import { beforeAll, expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { connection, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import { root } from '../../engine/ui/UiRoot';
import { BagData } from '../../items/BagData';
import { decode, encode } from '../../proto/codec';
import { childAt, loadPanelCode, rowOf, startPanels } from '../../ui/framework/testing/panels';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityParam } from '../ActivityParam';
import { ActivityTreasureExploration } from './ActivityTreasureExploration';
import '../../player/testing/player';
import '../../ui/widgets/register';

const TREASURE = 76;
const ACTIVITY = 5;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels({}, { getResValue: () => 1000, isColorGoldSwitch: () => false, isTV: () => false });
  Object.assign(ManageBasis, { GameSocket: connection, ActivityLogic: ActivityLogic.inst });
  Object.assign(ManageBasis.classes, { BagData });
});

/** Sends the activity to the client, with two open chapters and these dug spots. */
function receiveActivity(...spots: number[]): void {
  const info = {
    activityId: ACTIVITY,
    planid: TREASURE,
    status: 1,
    endTime: -1,
    showTime: -1,
    selfInfo: {
      otherInfo: { floor: 1 },
      detailInfos: Object.fromEntries(spots.map((spot) => [spot, { proc: '202' }])),
    },
  };
  updateActivityBaseInfo(
    decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
    true,
  );
}

it('shows a prize in the chapter where it was dug even if the reply is late, and then allows the next dig', () => {
  receiveActivity();
  const page = new ActivityTreasureExploration();
  root.addChild(page);
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: ACTIVITY }));
  const ground = childAt(page.m_comBase, 'com_ground');
  const chapter = () => childAt(ground, 'text_change').text;
  const dig = (spot: number) => rowOf(ground, 'lst_spots', spot - 1).dispatch('click');
  const back = () => childAt(ground, 'btn_left').dispatch('click');

  dig(1);
  // Ignored, because the request of the first dig is still open. `back` is refused for the same
  // reason, so the page stays at 2/4 with one request.
  dig(2);
  back();
  expect([sent.map(([, body]) => body.awardId), chapter()]).toEqual([[10201], '2/4']);
  Requests._lost();
  back();
  expect(chapter()).toBe('1/4');
  receiveActivity(10201);
  // The dug spot must be received before this event: `openSpot` looks up its prize and gives up if
  // there is none. It also takes the page from chapter 1 back to chapter 2.
  GameEventManager.event(GameEventType.ACTIVITY_TREASURE_UPDATE, [{ mapId: 10201 }]);
  expect(chapter()).toBe('2/4');
  dig(2);
  expect(sent).toHaveLength(1);
  // Lets the animations end, so that `found` sets `m_showMapId` back to 0. Until then `dig` sends
  // nothing.
  world.advance(3000);
  dig(2);
  expect(sent).toHaveLength(2);
});
