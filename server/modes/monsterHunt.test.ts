import { expect, it, onTestFinished } from 'vitest';
import { HOUR } from '../../src/core/day';
import type { RequestName } from '../../src/proto/Proto';
import { attributes, GOLD, LEVEL, STAMINA } from '../player/attributes';
import { Context } from '../core/Context';
import { nextDay } from '../core/daily';
import { hunter } from './monsterHunt';
import { cellOfKey } from '../../src/fieldmap/grid';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { marchesOn } from '../field/marches';
import { siteAt } from '../field/sites';
import { groupsOf, newGroup } from '../troops/groups';
import { heroes } from '../heroes/heroes';
import { startServer } from '../main';
import { owned } from '../player/rewards';
import { passSecond } from '../core/seconds';
import { answerOf } from '../testing/answerOf';

const WAITING = 0;
const SUMMONED = 11;
const HUNTED = 22;
const TROPHY = 20817;

async function field() {
  const server = await startServer();
  onTestFinished(() => server.close());
  // No day ends meanwhile.
  server.clockOffset += nextDay(server.now) - server.now;
  const lord = (passport: string, star: number) => {
    const player = server.login({ address: '' } as never, { passport, password: 'x' } as never)!;
    Object.assign(attributes(player), { [LEVEL]: 60, [STAMINA]: 0, [GOLD]: 1000 });
    for (const hero of Object.values(heroes(player)))
      Object.assign(hero, { level: 10 * star, star, rank: 2 * star, skills: Array(4).fill(star) });
    const group = Object.assign(newGroup(player, 0), { heroes: `${Object.keys(heroes(player)).join()},-1` });
    groupsOf(player).all[group.uid] = group;
    const ask = (name: string, request: object = {}) =>
      answerOf(name as RequestName, request, new Context(server, player)) as never as Record<string, never>;
    const march = (slot: { cell: number }) => {
      const { x, y } = cellOfKey(slot.cell);
      return ask('ProtoQinHuangTreasure_TreasureHuntMonsterReq', {
        groupUid: group.uid,
        index: siteAt(server, { x, y })?.quarry?.slot,
        destinationCoordinateInfo: { X: x, Y: y },
      });
    };
    return { player, ask, march };
  };
  const later = (seconds: number) => {
    for (let passed = 0; passed < seconds; passed += 20) {
      server.clockOffset += 20;
      passSecond(server);
    }
  };
  return { server, lord, later };
}

const HUNT = 'ProtoPlayerMonsterHunter_PlayerMonsterHunter';

it('a monster is tracked down, hunted by its finder first, and teaches him', async () => {
  const { server, lord, later } = await field();
  const { player, ask, march } = lord('livia', 10);
  const other = lord('marcus', 10);
  ask(`${HUNT}GetMonsterHunterReq`);
  ask(`${HUNT}SummonMonsterReq`, { index: 1 });
  const [, slot] = hunter(player).slots;
  expect(slot.status).toBe(SUMMONED);
  expect(ask(`${HUNT}SummonMonsterReq`, { index: 1 })).toEqual(expect.any(Number));
  expect(other.march(slot), 'it is reserved').toEqual(expect.any(Number));
  march(slot);
  later(900);
  expect(slot.status).toBe(HUNTED);
  expect(siteAt(server, cellOfKey(slot.cell))).toBeUndefined();
  expect(hunter(player)).toMatchObject({ summons: 1, stars: slot.quality });
  expect(hunter(player).exp + hunter(player).level).toBeGreaterThan(101);
  expect(Object.values(marchesOn(server))).toEqual([]);
  expect(owned(player, TROPHY)).toBeGreaterThan(0);
  ask(`${HUNT}RefreshMonsterHunterReq`, { refreshType: 2 });
  expect(hunter(player).slots.map(({ status }) => status)).toEqual([WAITING, WAITING, WAITING]);
  // The reward of the day, once.
  ask(`${HUNT}RefreshDayRewardRateReq`);
  ask(`${HUNT}ReceiveMonsterHunterDayRewardReq`);
  expect(ask(`${HUNT}ReceiveMonsterHunterDayRewardReq`)).toEqual(expect.any(Number));
});

it('the master of a stage leads to the next one, or leaves when nobody beats him in time', async () => {
  const { lord, later } = await field();
  const { player, ask, march } = lord('livia', 10);
  ask(`${HUNT}GetMonsterHunterReq`);
  expect(ask(`${HUNT}SummonMonsterReq`, { index: MASTER })).toEqual(expect.any(Number));
  ask(`${HUNT}SummonMonsterReq`, { index: 0 });
  hunter(player).level = 110;
  ask(`${HUNT}SummonMonsterReq`, { index: MASTER });
  later(HOUR + 40);
  expect(hunter(player).slots[MASTER].status).toBe(WAITING);
  expect(hunter(player).slots[0].status, 'others have time').toBe(SUMMONED);
  ask(`${HUNT}SummonMonsterReq`, { index: MASTER });
  march(hunter(player).slots[MASTER]);
  later(900);
  expect(hunter(player)).toMatchObject({ level: 201, exp: 0, summons: 3 });
});
