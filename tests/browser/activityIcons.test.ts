import { expect, onTestFinished, test } from 'vitest';
import { allActivities } from '../../server/activities/activityChanges';
import { Context } from '../../server/core/Context';
import { startServer } from '../../server/main';
import { Game } from './Game';

const WHEEL_OF_SOULS = 32;
const ICON = 'MainInterface_MenuUp/Wheel of Souls';

test('an activity icon appears and disappears with its activity and has a red dot while a reward can be claimed', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'watcher', gamePort: server.port });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');

  const [connection] = server.everyone;
  const { activityId, selfInfo, ...record } = allActivities(new Context(server, connection.player!)).find(
    ({ planid }) => planid === WHEEL_OF_SOULS,
  )!;
  // Remove the player's free turn of the wheel: it would show a red dot even without a reward to claim.
  const selfInfoWithoutFreeTurn = { ...selfInfo, otherInfo: { ...selfInfo!.otherInfo, freeTime: 0 } };
  const pushActivity = (change: object) =>
    connection.push('ProtoActivity_ActivityUpdateBaseReq', {
      activity: { activityId, ...record, selfInfo: selfInfoWithoutFreeTurn, ...change },
    });
  const pushRowStatus = (status: number) =>
    connection.push('ProtoActivity_ActivityUpdateItemReq', { activityId, detailInfos: { 9: { status } } });

  await game.showIcon('Wheel of Souls');
  pushActivity({ status: 2 });
  await game.gone(ICON);
  pushActivity({});
  await game.at(ICON);
  pushRowStatus(2);
  await game.gone(`${ICON}/red_dot`);
  pushRowStatus(1);
  await game.at(`${ICON}/red_dot`);
  pushRowStatus(2);
  await game.gone(`${ICON}/red_dot`);

  // Before its start an activity has an icon only from `showTime` on.
  const soon = (server.now + 3600) * 1000;
  pushActivity({ status: 0, startTime: soon, showTime: soon });
  await game.gone(ICON);
  pushActivity({ status: 0, startTime: soon, showTime: 0 });
  await game.at(ICON);
  pushActivity({ status: 2 });
  await game.gone(ICON);
  expect(await game.inPage('find', 'MAIN_INTERFACE')).not.toBeNull();
});
