import { expect, onTestFinished, test } from 'vitest';
import { allActivities } from '../../server/activities/state';
import { Context } from '../../server/core/Context';
import { startServer } from '../../server/main';
import { Game } from './Game';

const WHEEL_OF_SOULS = 32;
const ICON = 'MainInterface_MenuUp/Wheel of Souls';

test('icons of activities come and go with them and call when something can be claimed', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'watcher', gamePort: server.port });
  await game.at('MAIN_INTERFACE');
  await game.gone('SCENE_JUMP_ANIM');

  const [connection] = server.everyone;
  const { activityId, selfInfo, ...record } = allActivities(new Context(server, connection.player!)).find(
    ({ planid }) => planid === WHEEL_OF_SOULS,
  )!;
  // Its free turn would call too.
  const taken = { ...selfInfo, otherInfo: { ...selfInfo!.otherInfo, freeTime: 0 } };
  const tell = (change: object) =>
    connection.push('ProtoActivity_ActivityUpdateBaseReq', {
      activity: { activityId, ...record, selfInfo: taken, ...change },
    });
  const tellRow = (status: number) =>
    connection.push('ProtoActivity_ActivityUpdateItemReq', { activityId, detailInfos: { 9: { status } } });

  await game.showIcon('Wheel of Souls');
  tell({ status: 2 });
  await game.gone(ICON);
  tell({});
  await game.at(ICON);
  tellRow(2);
  await game.gone(`${ICON}/red_dot`);
  tellRow(1);
  await game.at(`${ICON}/red_dot`);
  tellRow(2);
  await game.gone(`${ICON}/red_dot`);

  // Hidden until it is announced, there before it starts.
  const soon = (server.now + 3600) * 1000;
  tell({ status: 0, startTime: soon, showTime: soon });
  await game.gone(ICON);
  tell({ status: 0, startTime: soon, showTime: 0 });
  await game.at(ICON);
  tell({ status: 2 });
  await game.gone(ICON);
  expect(await game.inPage('find', 'MAIN_INTERFACE')).not.toBeNull();
});
