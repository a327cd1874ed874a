/*
 * Checks what a login tells a lone player before, during and after one season, by moving the clock
 * of a hand-made server and calling the registered handlers directly. The steps share that server
 * and player, so each one depends on those before it.
 */
import { expect, it } from 'vitest';
import type { Reply, RequestName } from '../src/proto/Proto';
import { Context } from './Context';
import './features/login';
import './features/rankings';
import './features/season';
import { handlerOf } from './handlers';
import { Player } from './Player';
import { worldOf } from './testing/worldOf';
import type { Season } from './season';

it('tells of a season while it runs, and then of its result until it has been seen', () => {
  const player = new Player({ uid: 7, account: 'a', created: 0, slices: {} }, () => {});
  const server = { now: 100, openedAt: 0, ...worldOf(() => [player]), season: null as Season | null };
  const ask = <N extends RequestName>(name: N) =>
    handlerOf(name)!({} as never, new Context(server as never, player)) as Reply<N>;
  const login = () => {
    const { scope, fourwarInfo, crossShowState } = ask('ProtoPlayer_PlayerLoginReq');
    return [scope, fourwarInfo?.[1], crossShowState];
  };
  expect(login()).toEqual([undefined, undefined, undefined]);
  server.season = { issue: 5, start: 100, end: 200 };
  expect(login()).toEqual([1, '5||1:1:#b8422e', undefined]);
  expect(() => ask('ProtoCrossRank_CrossServerResultReq')).toThrow('refused');
  // The end is exclusive: at 200 the season no longer runs. The player's last seen issue starts at
  // 0, which is below 5, so the flag is true.
  server.now = 200;
  expect(login()).toEqual([undefined, undefined, true]);
  const { fourRank, gloryList, issue } = ask('ProtoCrossRank_CrossServerResultReq');
  expect([issue, fourRank.map((one) => Number(one.playerUid)), gloryList.map(({ name }) => name)]).toEqual([
    5,
    [2, 1, 3, 4],
    ['a'],
  ]);
  // The season stays set on the server, so the flag turns false here instead of disappearing.
  ask('ProtoCrossRank_UpdateResultStateReq');
  expect(login()).toEqual([undefined, undefined, false]);
});
