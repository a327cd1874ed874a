/*
 * Plays whole boss fights against a test world whose clock is moved by hand, on the evening of the
 * big boss and on the evening of the beast that walks the map. Requests go through the registered
 * handlers, which the bare imports bring in, and `passSecond` does the work that the server does
 * by itself as time goes on. The tests then read the fight, gold, mailboxes, marches and chests.
 * Within a test the steps share one world and one clock, so each relies on the state and time that
 * the earlier ones have left.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { BOSS_KEY, MarchStatus } from '../../src/fieldmap/rules';
import type { Reply, RequestName } from '../../src/proto/Proto';
import { attributesOf, GOLD, LEVEL, POWER } from '../player/attributes';
import { changeFight, fightOf } from './bossFight';
import { Context } from '../core/Context';
import '../court/kingsTreasure';
import '../field/treasureMap';
import './worldBoss';
import './firstBossBox';
import './bossChat';
import { placeAt } from '../field/March';
import { marchByKey } from '../field/marches';
import { chase } from '../field/marchWays';
import { newMarch } from '../field/marchTeams';
import { treasureInfo } from '../field/treasureRecords';
import { chestsOf, BEASTS_TREASURE } from '../field/treasureChests';
import { groupsOf, newGroup } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { passSecond } from '../core/seconds';
import { newPlayer } from '../testing/newPlayer';
import { fighter } from '../testing/fighter';
import { worldOf } from '../testing/worldOf';
import { replyTo } from '../testing/answerOf';

/** A Friday evening, in server seconds. */
const EVENING = 20_000 * DAY + 20 * HOUR;
const BETWEEN_ATTACKS = 30;
/**
 * Day 0 is a Thursday, and 20,834 divided by 7 leaves 2, so this is a Saturday, at 19:00.
 */
const SATURDAY = 20_834 * DAY + 19 * HOUR;

it('players attack the boss until it falls; damage, place and the last attack are rewarded once, and each player opens a box', () => {
  const players = [7, 8].map(newPlayer);
  // The index doubles as a flag: 0 for player 7, who gets strong heroes, and 1 for player 8, whose
  // heroes stay at level 1.
  players.forEach((player, weak) => {
    attributesOf(player)[LEVEL] = 30;
    Object.assign(attributesOf(player), { [GOLD]: 1000, [POWER]: 200_000 });
    for (const hero of Object.values(heroesOf(player)))
      Object.assign(hero, weak ? { level: 1 } : { level: 90, star: 8 });
  });
  // Pairs of receiver and winner, taken from the pushes below.
  const receivedWinners: unknown[] = [];
  const attacks: { playerUid: number; time: number }[] = [];
  const server = worldOf(() => players, {
    now: EVENING - 60,
    everyone: players.map((player) => ({ player, push: () => {} })),
    pushTo: ([listener], name, body) => {
      if (name === 'ProtoWorldBoss_WorldBossAttackReq') attacks.push(body);
      if (name === 'ProtoWorldBoss_WorldBossInitReq')
        receivedWinners.push([listener.player.uid, (body as Reply<typeof name>).winPlayer?.playerUid]);
    },
  });
  // Runs the work of a single second however far the clock jumps, so whatever was due in between
  // has to be caught up in that one call.
  const pass = (seconds: number) => {
    server.now += seconds;
    passSecond(server);
  };
  // Gives each player a function that sends a request by the middle part of its name. The cast
  // names just the reply fields that this test reads.
  const [strong, weak] = players.map(
    (player) =>
      (name: string, request: object = {}) =>
        replyTo(`ProtoWorldBoss_WorldBoss${name}Req` as RequestName, request, new Context(server, player)) as {
          worldBossInfo: { surplusHp: number };
          bossDamage: number;
          reward: string;
        },
  );

  expect(() => weak('SendBulletChat', { content: 'Is he there?' }), 'before the boss has appeared').toThrow(
    `refused with ${Text.IS_OVER}`,
  );
  // Does a second's work without moving the clock. It is still 60 seconds before `EVENING`, so
  // players can get in but not attack.
  pass(0);
  weak('GetInto');
  expect(() => strong('Attack')).toThrow(`refused with ${Text.IS_OVER}`);
  pass(61);
  const write = () => strong('SendBulletChat', { content: 'Strike' });
  // Seven lines in the same second are accepted and the eighth is refused. Five seconds later
  // there is room for another.
  for (let line = 0; line < 7; line++) write();
  expect(write, 'too many chat lines at once').toThrow('refused');
  pass(5);
  write();
  const life = strong('Init').worldBossInfo.surplusHp;
  const first = weak('Attack');
  expect(weak('Init').worldBossInfo.surplusHp).toBe(life - first.bossDamage);
  // No time has passed since the first attack, so neither a second attack nor a revival of type 0
  // is possible yet. Type 1, ten seconds later, works at once but costs 5 gold.
  expect(() => weak('Attack')).toThrow('refused');
  expect(() => weak('RevivePlayer', { type: 0 })).toThrow('refused');
  pass(10);
  weak('RevivePlayer', { type: 1 });
  expect(attributesOf(players[1])[GOLD]).toBe(995);

  // Computer players attack the boss too.
  players.push(newPlayer(FIRST_COMPUTER_PLAYER));
  attributesOf(players[2])[LEVEL] = 30;
  Object.assign(server, { computerPlayers: 1 });
  server.world.slice('lords', () => ({ count: 0, minute: 0 })).count = 1;
  // Lands on an even second: an odd time moves on by 1, an even one by 2. Computer players are
  // counted just for this pass and are set back to 0 afterwards.
  pass(server.now % 2 ? 1 : 2);
  Object.assign(server, { computerPlayers: 0 });
  expect(attacks.at(-1)).toMatchObject({ playerUid: FIRST_COMPUTER_PLAYER, time: server.now + BETWEEN_ATTACKS });

  strong('BugBuff', { num: 5 });
  expect(attributesOf(players[0])[GOLD]).toBe(1000 - 120);
  strong('Attack');
  // Player 8 sends no attack after this purchase, so the full price of 120 gold must come back to
  // him by mail.
  weak('BugBuff', { num: 5 });
  // No `Attack` request is sent in this loop. If the boss has survived so far, waiting and
  // reviving must be enough to bring it down.
  while (!fightOf(server).killer) {
    pass(BETWEEN_ATTACKS);
    strong('RevivePlayer', { type: 0 });
  }
  pass(1);
  expect(fightOf(server).killer).toBe(7);
  expect(receivedWinners, 'the other player, who watches, receives the winner').toEqual([[8, 7]]);
  const prizeMails = (player: Player) =>
    mailboxOf(player, server.now).mails.filter(({ title }) => title === 'World Boss');
  expect([prizeMails(players[0]).length, prizeMails(players[1]).length]).toEqual([2, 1]);
  const last = mailboxOf(players[1], server.now).mails.at(-1);
  expect(last?.rewards, 'refund of the bonuses that were not used').toBe(`3:${GOLD}:120`);
  // The id -1 claims several rewards at once, hence the commas in the reply. A second claim finds
  // nothing left.
  const { reward } = strong('GetReward', { id: -1 });
  expect(reward.split(',').length).toBeGreaterThan(1);
  expect(() => strong('GetReward', { id: -1 })).toThrow('refused');
  expect(weak('GetRandomReward').reward).toMatch(/^3:/);
  expect(() => weak('GetRandomReward')).toThrow('refused');
  expect(() => strong('BugBuff', { num: 1 }), 'no bonuses are sold after the fight').toThrow(
    `refused with ${Text.IS_OVER}`,
  );
  // The weaker player's unclaimed rewards are mailed.
  Object.assign(server, { now: fightOf(server).closes });
  pass(1);
  const unclaimedMails = (player: Player) =>
    mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Rewards of the boss').length;
  // Player 7 has claimed his rewards, so nothing is mailed to him. The slice leaves out the
  // computer player added above.
  expect(players.slice(0, 2).map(unclaimedMails)).toEqual([0, 1]);
  // What has been mailed can no longer be claimed, or it would be paid twice.
  expect(() => weak('GetReward', { id: -1 })).toThrow('refused');

  // The server is stopped from one fight until the next.
  const places = () =>
    mailboxOf(players[1], server.now).mails.filter(({ text }) => text.includes('You took place 1')).length;
  const paid = places();
  // Goes on by the hour until the next fight is known and lies ahead. The following line then
  // stops exactly 60 seconds after its start.
  while (fightOf(server).start < server.now) pass(HOUR);
  pass(fightOf(server).start + 60 - server.now);
  const { start, damages } = changeFight(server);
  damages[players[1].uid] = 1000;
  // Leaps over the end of the fight in steps of a day. Player 8 alone was given damage, so he
  // takes first place and must get exactly one mail for it, though late.
  while (fightOf(server).start === start) pass(DAY);
  expect(places()).toBe(paid + 1);
});

it('the health of the boss depends on the computer players who may attack it and on the damage of the last fight', () => {
  // One strong player of level 30 and nine weak ones. An average over all ten would be a power of
  // about 100,900, far below the 900,000 per attack demanded below, so the weak ones must not
  // count.
  const computerPlayers = Array.from({ length: 10 }, (_, i) => {
    const computerPlayer = newPlayer(FIRST_COMPUTER_PLAYER + i);
    Object.assign(attributesOf(computerPlayer), i ? { [POWER]: 1000 } : { [LEVEL]: 30, [POWER]: 1_000_000 });
    return computerPlayer;
  });
  const server = worldOf(() => computerPlayers, { now: EVENING - 60, computerPlayers: computerPlayers.length });
  server.world.slice('lords', () => ({ count: computerPlayers.length, minute: Math.floor(server.now / 60) }));
  passSecond(server);
  const expectedAttacks = 900 * 0.85;
  // A copy, because the fight itself is changed and replaced further down.
  const first = { ...fightOf(server) };
  expect(first.life / expectedAttacks).toBeGreaterThan(900_000);

  // The next boss has enough health for as many players as last time.
  changeFight(server).hurt = 2e9;
  const next = () => fightOf(server);
  // Fights of another kind may come in between, so the loop stops at the next one of the same
  // kind, whose health follows from the 2e9 damage: 1.4e9.
  for (server.now = first.end + 1; next().start === first.start || next().kind !== first.kind; server.now += 1800) {
    server.world.slice('lords', () => ({ count: 0, minute: 0 })).minute = Math.floor(server.now / 60);
    passSecond(server);
  }
  expect(next().life).toBe(0.7 * 2e9);

  // When fewer players come, computer players attack more often.
  const { start, end } = next();
  server.now = start + 0.75 * (end - start) + 1;
  // Sets the damage done so far and tells whether one second's work adds to it.
  const isAttacked = (hurt: number) => {
    const fight = Object.assign(changeFight(server), { life: 1e10, hurt });
    passSecond(server);
    return fight.hurt > hurt;
  };
  // Just after three quarters of the fight, 80% damage is ahead of time and brings no attack,
  // while 70% is behind and does.
  expect([8e9, 7e9].map(isAttacked)).toEqual([false, true]);
});

it('on other evenings a beast moves over the field map; marches that catch it damage it, and it leaves a treasure when it falls', () => {
  const { player, server } = fighter();
  const clock = (now: number) => {
    server.now = now;
    passSecond(server);
  };
  const beast = () => marchByKey(server, BOSS_KEY);
  clock(SATURDAY - 700);
  expect(beast()).toBeUndefined();
  clock(SATURDAY - 300);
  clock(SATURDAY - 299);
  expect(beast()).toMatchObject({ status: MarchStatus.MOVES });
  clock(SATURDAY + 1);

  // Sends a march with the given heroes after the beast. The list is filled up with -1 for empty
  // places, the march is put where the beast is now, and the clock then moves just past its
  // arrival.
  const hunt = (heroes: string[]) => {
    const group = Object.assign(newGroup(player, 0), { heroes: [...heroes, -1, -1, -1].join(',') });
    groupsOf(player).all[group.uid] = group;
    const march = newMarch(player, group, beast()!.target, server.now);
    Object.assign(march, { at: placeAt(beast()!, server.now) });
    chase(server, march, beast()!, server.now);
    clock(march.until + 0.1);
    return march;
  };
  const team = Object.keys(heroesOf(player));
  const fight = changeFight(server);
  // Enough health that the first march should hurt the beast without felling it.
  fight.life = 1e9;
  expect(hunt(team.slice(0, 3)).status).toBe(MarchStatus.FIGHTS);
  expect(fight.damages[player.uid]).toBeGreaterThan(0);
  expect(beast()!.team[0].health).toBeLessThan(10_000);

  // The last attack defeats the beast. The chests with its treasure then stay on the field map for a while.
  fight.hurt = fight.life - 1;
  // These are other heroes than before, since the first three are still in a march that fights.
  // One point of damage is enough now.
  hunt(team.slice(3, 6));
  expect(beast()).toBeUndefined();
  const chests = () => chestsOf(server, BEASTS_TREASURE);
  expect(chests().length).toBeGreaterThan(5);
  // The treasure repeats after three bosses: boss 1 gives 201, boss 3 gives 203 and boss 4 gives
  // 201 again.
  expect(treasureInfo(server).treasureInfo[1]).toMatchObject({
    treasureId: 201 + ((fight.boss - 1) % 3),
    treasureAreaStr: expect.stringMatching(/^\d+,\d+,\d+,\d+$/),
  });
  // Moves to the first full minute that is at least 2,100 seconds away, when the chests must be
  // gone.
  clock(60 * Math.ceil((server.now + 300 + 1800) / 60));
  expect(chests()).toEqual([]);
});
