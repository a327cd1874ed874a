/*
 * Two tests play the eternal tower through the requests that a client sends. The first checks on a
 * small prepared server which attacks are refused and what a won or lost battle reports. The
 * second starts a whole server with computer players and moves a fake clock forward. Its steps
 * build on each other: the player climbs, is driven out, leaves the tower and meets the next
 * season. Layer 12 is the lowest, and smaller numbers are higher.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { ItemId } from '../../src/core/testing/ids';
import { weekStart } from '../core/weekly';
import { purchasesOf } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './eternalTower';
import { heroesOf } from '../heroes/heroes';
import { runHabits } from '../lords/lords';
import { mailboxOf } from '../social/mailbox';
import { startServer } from '../main';
import { passSecond } from '../core/seconds';
import { type Ask, answerOf } from '../testing/answerOf';
import { fighter } from '../testing/fighter';
import { eternalTowerOf } from './towerTeams';
import { logInAs } from '../testing/logInAs';

const TYPE = BattleType.COMBAT_TYPE_TOWER;

function climber() {
  const all = fighter();
  all.server.now = weekStart(all.server.now) + DAY;
  const { player, ask } = all;
  const uids = Object.keys(heroesOf(player)).map(Number);
  // Fills the team up to six places with -1 for an empty place. The server ignores -1 when it
  // looks for heroes who are already in another team.
  const save = (index: number, ...team: number[]) =>
    ask('ProtoCampaign_CampaignSaveTowerForeverHeroReq', {
      index,
      heroStr: Array.from({ length: 6 }, (_, i) => team[i] ?? -1).join(),
    });
  // Returns 'closed' for a refused attack, otherwise the result that the server pushes after its
  // reply. `seen` names the holder whom the client shows: `attack(1, 11, 3, 0)` sends "11,3,0".
  // Without it the server does not compare the holder.
  const attack = (index: number, layer: number, position: number, ...seen: number[]) => {
    const { refused, pushed } = ask('ProtoCampaign_CampaignBatValidReq', {
      type: TYPE,
      instId: index,
      params: [layer, position, ...seen].join(),
    });
    return refused ? 'closed' : pushed.find(({ name }) => name === 'ProtoCampaign_CampaignBattleCallBackReq')!.body;
  };
  return { ...all, uids, save, attack };
}

it('a team climbs along the lines between the places, and keeps its place after a defeat', () => {
  const { player, server, uids, save, attack } = climber();
  expect(attack(1, 12, 3)).toBe('closed');
  expect(save(1, ...uids.slice(0, 5)).refused).toBeUndefined();
  expect(save(2, uids[0]).refused, 'a hero of another team').toBe(true);
  expect([attack(1, 11, 3), attack(1, 12, 6)]).toEqual(['closed', 'closed']);
  expect(attack(1, 12, 3)).toMatchObject({
    star: 1,
    params: '0:0:12',
    dropStr: expect.stringContaining(String(ItemId.TOWER_SHARD)),
  });
  expect(attack(1, 11, 2)).toBe('closed');
  expect(attack(1, 11, 3, 10001, 2, 5), 'the opponent whom the client shows has left').toBe('closed');
  // Here 0 matches the server's own key for the place, so the attack goes ahead and moves the team
  // from layer 12 to 11.
  expect(attack(1, 11, 3, 0)).toMatchObject({ star: 1, params: '0:12:11' });
  for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 1, star: 1 });
  expect(attack(1, 10, 3)).toMatchObject({ star: 0, params: '0:11:11', dropStr: '' });
  // Three battles have used up the attempts. The refused attacks cost none, because the server
  // checks the target and the holder before it counts an attempt.
  expect(attack(1, 10, 3), 'no attempt is left').toBe('closed');
  expect(eternalTowerOf(player)).toMatchObject({ best: 11, reports: { length: 3 } });
  // The clock stood one day after the start of the week, so this is one hour before the next week
  // begins.
  server.now += 6 * DAY - HOUR;
  expect(attack(1, 10, 3), 'the week is over').toBe('closed');
});

it('computer players hold places and drive players out; prizes are given and the tower empties at the end of the week', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2030, 0, 1, 12) });
  onTestFinished(() => void vi.useRealTimers());
  const server = await startServer({ lords: 300 });
  onTestFinished(() => server.close());
  // Moves the clock first, so that the habits and the server's second see the new time. `later(0)`
  // runs both without moving it.
  const later = (days: number) => {
    vi.setSystemTime(Date.now() + days * DAY * 1000);
    runHabits(server);
    passSecond(server);
  };
  later(0);
  const player = logInAs(server, 'livia');
  attributesOf(player)[LEVEL] = 60;
  const strength = (level: number, star: number) => {
    for (const hero of Object.values(heroesOf(player)))
      Object.assign(hero, { level, star, rank: 2 * star, skills: Array(4).fill(2 * star) });
  };
  const attack = (layer: number, position: number) =>
    ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 1, params: `${layer},${position}` });
  const ask: Ask = (name, request) => answerOf(name, request, new Context(server, player));
  const look = () => ask('ProtoCampaign_CampaignTowerForeverInfoReq');
  const seated = look().towerForeverObj;
  expect(seated.length).toBeGreaterThan(10);
  // `Math.max` of no numbers is -Infinity, so the comparison below also fails if nobody holds a
  // place in layers 1 to 3.
  const powerAt = (layers: number[]) =>
    Math.max(...seated.filter(({ layer }) => layers.includes(layer)).map(({ power }) => power));
  expect(powerAt([1, 2, 3])).toBeGreaterThan(powerAt([9, 10, 11, 12]));

  strength(100, 10);
  ask('ProtoCampaign_CampaignSaveTowerForeverHeroReq', {
    index: 1,
    heroStr: `${Object.keys(heroesOf(player)).join()},-1`,
  });
  // Each layer costs one battle: reaching layer 8 from outside would take five, more than the
  // three that the first test can fight.
  purchasesOf(new Context(server, player)).bought[TYPE] = 9;
  // The lowest layers have the same number of places, so a team attacks the place straight above its own.
  const { layer, position } = seated.reduce((low, team) => (team.layer > low.layer ? team : low));
  // The last of these attacks drives out the team found above, and the player takes its place.
  for (let next = 12; next >= layer; next--) attack(next, position);
  expect(look()).toMatchObject({ ownTowerForeverObj: [{ layer }], highPass: layer });
  strength(1, 1);
  // Stops on the day when the team is driven out. The limit of four days lets the test fail below
  // instead of running forever if nobody attacks it.
  for (let day = 0; day < 4 && eternalTowerOf(player).teams[1].layer === layer; day++) later(1);
  expect(look().ownTowerForeverObj).toMatchObject([{ beforeLayer: layer }]);
  expect(eternalTowerOf(player).teams[1].layer).not.toBe(layer);
  expect(look().ownTowerForeverObj, 'the defeat is shown until the player leaves the tower').toMatchObject([
    { beforeLayer: layer },
  ]);
  ask('ProtoCampaign_CampaignLeaveTowerForeverReq');
  // Besides reading the state, this request enters the player among the watchers again, from whom
  // leaving had removed him. The push checked below needs that.
  expect(look().ownTowerForeverObj, 'the defeat is reported once').toMatchObject([{ beforeLayer: 0 }]);
  expect(eternalTowerOf(player).reports.at(-1)).toMatchObject({ winValid: 'false', layer, rankChange: -1 });

  const pushedNames: string[] = [];
  const listener = { player, push: (name: string) => pushedNames.push(name), sendEncoded() {} };
  Object.defineProperty(server, 'everyone', { value: new Set([listener]) });
  later(7);
  expect(pushedNames, 'players who have the tower open receive the new season').toContain(
    'ProtoCampaign_CampaignTowerForeverInfoReq',
  );
  expect(mailboxOf(player, server.now).mails.some(({ title }) => title === 'Eternal Tower')).toBe(true);
  // A new season starts outside the tower, in layer 0. With nothing reached yet, `highPass` is 13,
  // one below the lowest layer.
  expect(look()).toMatchObject({ ownTowerForeverObj: [{ layer: 0 }], highPass: 13 });
});
