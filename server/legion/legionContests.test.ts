import { expect, it, onTestFinished } from 'vitest';
import { DAY } from '../../src/core/day';
import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { byHand } from '../core/byHand';
import { attributes, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import { countDeed, Deed } from '../tasks/deeds';
import { handlerOf } from '../core/handlers';
import { found } from './legions';
import { mailbox } from '../social/mails';
import { startServer } from '../main';
import { passSecond } from '../core/seconds';

const TRIALS = 101;
/** Kinds of the contests that follow one another. */
const ROAD = 243;
const WORK = 244;
const VICTORIES = 245;

it('holds one contest after another, pays its places, and keeps what came of it', async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const lord = server.login({} as never, { passport: 'Anna', password: 'secret' } as never)!;
  attributes(lord)[LEVEL] = 30;
  const ask = <N extends RequestName>(name: N, request: Partial<Request<N>> = {}) =>
    handlerOf(name)!(request as never, new Context(server, lord)) as Reply<N>;
  const running = () =>
    ask('ProtoActivity_ActivityGetAllActivityInfoReq')
      .activitys.filter(({ status }) => status === 1)
      .map(({ planid }) => planid);
  const wolves = found(server, lord, { name: 'Wolves', tag: 'WLV', flag: '' });
  byHand(server)[TRIALS] = server.now;
  passSecond(server);
  expect(running()).toContain(102);
  expect(running()).not.toContain(103);

  server.clockOffset += 2 * DAY;
  passSecond(server);
  expect(running()).toContain(103);
  countDeed(new Context(server, lord), Deed.EARNED_POINTS, 120);
  expect(ask('ProtoActivity_ActivityGetRankReq', { rankType: -203 }).rank).toMatchObject({
    own: { rank: 1, playerUid: wolves.uid, param: 'Wolves:120' },
  });

  server.clockOffset += 2 * DAY;
  passSecond(server);
  expect(JSON.stringify(mailbox(lord, server.now))).toContain('Legions at Work');
  const trials = ask('ProtoActivity_ActivityGetAllActivityInfoReq').activitys.find(({ planid }) => planid === TRIALS)!;
  const { resultRecord } = trials.resultInfo!;
  expect(resultRecord[WORK]).toMatchObject({ otherInfo: { warScore: 120 }, templateRank: [{ param: '120' }] });
  expect([resultRecord[ROAD], resultRecord[VICTORIES]]).toEqual([undefined, undefined]);
});
