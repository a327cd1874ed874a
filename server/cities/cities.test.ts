/*
 * Plays whole wars for cities against a simulated server, mostly through client requests, and
 * checks owners, troops, notices and mails. Before each test, `beforeEach` builds a new world in
 * which Anna and Boris each lead a legion. A test then moves the clock: `pass` runs every second
 * on the way, while a direct change of `server.now` skips the seconds, as if the server had been
 * stopped. `restart` replaces the world by a saved copy, so cities must be looked up again through
 * `city` after it. Requests of a player about "his" war need an earlier
 * `ProtoCityWar_CityWarEnterReq`, because they do not name the city themselves.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { CityState, NPC_LEGION, Side, truceAt, Truce, WarType } from '../../src/worldmap/cityRules';
import type { RequestName } from '../../src/proto/Proto';
import { Job } from '../../src/legion/postRules';
import { REFUSED } from '../../src/proto/errorNumbers';
import { openStages } from '../campaign/campaign';
import { attributesOf, FOOD, GOLD, LEVEL, POWER, VIP_LEVEL } from '../player/attributes';
import { type City, cityById, cityRow, type CityTroop } from './cities';
import { beginWar, declareWar, endWar, handOver } from './cityWars';
import { cityRecord } from './cityRecords';
import './barracksRequests';
import './cityBattleRequests';
import { equipmentOf, type Piece } from '../items/equipment';
import '../items/equipmentRequests';
import '../items/gemRequests';
import '../items/itemUse';
import '../legion/legion';
import './npcAttacks';
import './territory';
import './defenderRanking';
import '../social/rankings';
import { joinWar } from './troopMoves';
import './cityBattles';
import { hasFallen } from './veterans';
import { sideOf } from './warRules';
import '../shop/warCards';
import '../legion/warSkills';
import { groupLegions } from '../field/throne';
import { legionOf } from '../legion/legions';
import { leaveLegion } from '../legion/membership';
import { heroesOf } from '../heroes/heroes';
import { changeGroup, type Group, groupsOf, newGroup } from '../troops/groups';
import '../troops/groupRequests';
import '../troops/warRequests';
import { mailboxOf } from '../social/mailbox';
import type { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { WAR_MAPS_OPEN_AT } from '../core/warCalendar';
import { passSecond } from '../core/seconds';
import { WorldSlices } from '../core/WorldSlices';
import { row, table } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { testWorld } from '../testing/testWorld';
import { useDeclaration } from './declarations';
import { truceOf } from './truce';

const ANNA = 1;
const BORIS = 2;
const ALREADY_DECLARED_TEXT = 800299;
/** A day at noon, in server seconds. */
const START = 1_700_049_600;
const SMALL = 1;
const LARGE = 5;
/** War skills: `RESERVES` belongs to a legion, `CRY` to a member. */
const RESERVES = 8;
const CRY = 302;
const SWORD = 430011;
/** Notices that players get about a war for a city. */
const CITY_ATTACKED = 1017;
const WAR_BEGUN = 1018;
const CITY_CONQUERED = 1020;
const CITY_LOST = 1021;
const WAR_DECLARED = 1023;
const CITY_FREED = 1024;
/** Templates of mails. */
const WAR_REPORT_MAIL = 1001;
const PRIZE_MAIL = 1101;
const CITY_DEFENDED_MAIL = 1105;

/**
 * Declared with `let` because `beforeEach` replaces all four. The helpers below read them when
 * they are called, so they use the world of the current test.
 */
let { players, server, context, ask } = testWorld([ANNA, BORIS]);

const legionFor = (uid: number) => legionOf(context(uid))!;
/**
 * Looks the city up anew on each call. An object kept from before `restart` belongs to the old
 * world and no longer changes.
 */
const city = (id: number): City => cityById(server, id)!;
/**
 * The clock moves before the second is handled, so `pass(1)` handles the second `now + 1`, and
 * `pass(0)` handles none.
 */
const pass = (seconds: number) => {
  for (const end = server.now + seconds; server.now < end;) {
    server.now += 1;
    passSecond(server);
  }
};

// The user numbers are the index plus 1, so `players[uid - 1]` finds a player throughout the
// tests.
beforeEach(() => {
  ({ players, server, context, ask } = testWorld([ANNA, BORIS], { now: START, openedAt: START }));
  players.forEach((player, i) => {
    Object.assign(attributesOf(player), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2, [POWER]: 1000 });
    ask(i + 1, 'ProtoFaction_FactionCreateReq', {
      name: ['Wolves', 'Bears'][i],
      iconName: ['WLV', 'BRS'][i],
      iconStr: '1100:1:#ffffff',
    });
  });
  // Opens the campaign for Anna alone. A later test needs Boris to be refused when he declares war
  // on the same city.
  openStages(players[0], LARGE, 0);
});

it('lets a legion conquer a large city after a declaration of war, and a small one at once', () => {
  const declare = (uid: number) => ask(uid, 'ProtoFaction_FactionDeclareWarReq', { cityId: LARGE });
  expect(declare(ANNA)).toMatchObject({ cityId: LARGE });
  // The elements are evaluated from left to right: the state is read first, then Boris tries to
  // declare war on a city that Anna has already claimed.
  expect([city(LARGE).state, declare(BORIS)]).toEqual([CityState.DECLARED, ALREADY_DECLARED_TEXT]);
  expect(declare(ANNA), 'another officer of the same legion has declared it already').toBe(Text.HAS_CHANGED);
  pass(610);
  expect(city(LARGE).state).toBe(CityState.FOUGHT_FOR);
  // Group 0 is none of the groups that `giveGroup` makes, which have number 1. The test thus sets
  // the strength directly through `power`: 1e12 beats any guard here, and 1 loses.
  joinWar(server, city(LARGE), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  pass(300);
  // The level of the legion does not allow it to hold a city of this grade, so the city has no owner.
  expect(city(LARGE)).toMatchObject({ owner: 0, state: CityState.PEACE, troops: [] });

  joinWar(server, city(SMALL), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  pass(300);
  // The small city stays with the conqueror and gives one point of fame, in contrast to the large
  // one, which `ended` has freed.
  expect([city(SMALL).owner, legionFor(ANNA).fame]).toEqual([legionFor(ANNA).uid, 1]);
  expect(ask(BORIS, 'ProtoActivity_ActivityGetRankReq', { rankType: 203, count: 9 })).toMatchObject({
    rank: { templateRank: [{ rank: 1, param: expect.stringMatching(/^Wolves:1:/) }] },
  });
  // Missions for the next legion levels count victories and cities of grade 2.
  const asked = (level: number) => {
    // The level decides which missions the answer contains, so the helper changes it directly
    // before each question.
    legionFor(ANNA).level = level;
    return ask(ANNA, 'ProtoFaction_FactionGetLvMissionReq');
  };
  expect(asked(3)).toMatchObject({ missions: expect.arrayContaining([{ id: 403, reachNum: 1, state: 1 }]) });
  expect(asked(4)).toMatchObject({ missions: expect.arrayContaining([{ id: 503, reachNum: 0, state: 0 }]) });
  // The last call of `asked` has left the level at 4. It must be 1 before the information about
  // the legion is checked.
  legionFor(ANNA).level = 1;
  const info = ask(ANNA, 'ProtoFaction_FactionGetInfoReq');
  expect(info.info).toMatchObject({ declareWarTimesLeft: 1, cityNum: 1, fame: 1 });
  // Boris does not own this city, so his request must change nothing. Only the same request from
  // Anna frees the city, and takes back the fame.
  ask(BORIS, 'ProtoFaction_FactionGiveUpCityReq', { cityId: SMALL });
  expect(city(SMALL).owner).toBe(legionFor(ANNA).uid);
  ask(ANNA, 'ProtoFaction_FactionGiveUpCityReq', { cityId: SMALL });
  expect([city(SMALL).owner, legionFor(ANNA).fame]).toEqual([0, 0]);
});

it('notifies both sides of a war by cards, and of its result', () => {
  const cards: unknown[] = [];
  // Stands in for the connected clients. Each `push` keeps notices and ignores other messages, so
  // the list contains exactly the cards in the order in which they were sent.
  const everyone = players.map((player) => ({
    player,
    push: (name: RequestName, card: { noticeId: number; noticeParam: string }) =>
      name === 'ProtoChat_ChatPushNoticeReq' && cards.push([player.uid, card.noticeId, card.noticeParam]),
  }));
  Object.assign(server, { everyone });
  handOver(server, city(SMALL), legionFor(BORIS).uid);
  beginWar(server, city(SMALL), legionFor(ANNA).uid);
  // At this level the city's guards cannot be defeated.
  city(SMALL).level = 1e6;
  giveGroup(ANNA);
  ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  sendGroup(ANNA, Side.ATTACK);
  pass(30);
  // Ends the war as a victory although the guards still stand: the notices depend on the result
  // that is passed here.
  endWar(server, city(SMALL), true);
  handOver(server, city(LARGE), legionFor(BORIS).uid);
  useDeclaration(server, legionFor(ANNA), city(LARGE));
  // `pop` also removes the card about the declaration, so the next check compares only the cards
  // of the war. That list is exact: Anna's group joining a war that has already begun must not
  // cause a second card.
  expect(cards.pop()).toEqual([BORIS, WAR_DECLARED, undefined]);
  expect(cards).toEqual([
    [ANNA, WAR_BEGUN, `${SMALL}`],
    [BORIS, CITY_ATTACKED, `${SMALL}`],
    [BORIS, CITY_LOST, ''],
    [ANNA, CITY_CONQUERED, ''],
  ]);

  // Empties the array in place, because the `push` functions above keep a reference to this same
  // array.
  cards.length = 0;
  // Members of the legion get a notice about the war, except the player who has begun it.
  for (const [id, player] of [
    [2, ANNA],
    [3, BORIS],
  ])
    joinWar(server, city(id), legionFor(ANNA), { player, group: 0, side: Side.ATTACK, power: 1 });
  // City 2 was attacked by Anna herself, so she gets no card. City 3 was attacked for the same
  // legion under Boris's number, so Anna is told about it.
  expect(cards).toEqual([[ANNA, WAR_BEGUN, '3']]);

  cards.length = 0;
  // Anna's legion holds the small city since the first war, so `canKeep` now demands a road from
  // its land. Without one, `ended` gives the city to nobody.
  endWar(server, city(3), true);
  expect([city(3).owner, cards], 'no road leads to this city').toEqual([0, [[ANNA, CITY_FREED, '']]]);
});

it('lets a legion with cities conquer only cities with a road from them, and free all others', () => {
  // Cities 2 and 11 first go to Boris. An owner of 0 at the end therefore shows that city 11 was
  // taken from him and then freed, not that the attack failed.
  const [HELD, NEXT, FAR] = [1, 2, 11];
  handOver(server, city(HELD), legionFor(ANNA).uid);
  for (const id of [NEXT, FAR]) {
    handOver(server, city(id), legionFor(BORIS).uid);
    beginWar(server, city(id), legionFor(ANNA).uid);
    endWar(server, city(id), true);
  }
  expect([city(NEXT).owner, city(FAR).owner]).toEqual([legionFor(ANNA).uid, 0]);
});

it('continues a war after a restart, and gives the city to the winner', () => {
  joinWar(server, city(SMALL), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  const fullGarrison = city(SMALL).garrison;
  // Stops in the middle of the war, as soon as two guards have fallen. The attacker is strong
  // enough to win, so the loop ends.
  while (city(SMALL).garrison > fullGarrison - 2) pass(1);
  restart();
  pass(1);
  // The battlefield itself is not saved. `linesOf` must build a new one from the saved troops and
  // the reduced garrison, and the attacker must still be known.
  expect(city(SMALL)).toMatchObject({ state: CityState.FOUGHT_FOR, attacker: legionFor(ANNA).uid });
  expect(city(SMALL).garrison).toBeLessThan(fullGarrison);
  pass(600);
  expect(city(SMALL)).toMatchObject({ owner: legionFor(ANNA).uid, troops: [] });
  const report = mailboxOf(players[0], server.now).mails.find(({ template }) => template === WAR_REPORT_MAIL);
  // The expected number is the garrison before the first duel, not the smaller one that the
  // restart found. The 0 belongs to the side of the attacker, whose single troop survives.
  expect(report?.text).toBe([cityRow(SMALL).name, fullGarrison, 0, 'Wolves'].join());
});

it('continues a war after a stop beyond its deadline, with the same wounds and victories', () => {
  const troop: CityTroop = { player: ANNA, group: 0, side: Side.ATTACK, power: 1e6 };
  joinWar(server, city(SMALL), legionFor(ANNA), troop);
  const fullGarrison = city(SMALL).garrison;
  while (city(SMALL).garrison > fullGarrison - 2) pass(1);
  // Taken before the restart, so that the values from the old world can be compared with what
  // clients see in the new one. `worn` is the saved state of a troop that has fought.
  const { left, kills } = city(SMALL).troops[0].worn!;
  expect([left < 1e6, kills]).toEqual([true, 2]);
  restart();
  // Skips the deadline by an hour without running a second. The first second afterwards must
  // continue the war instead of ending it as overdue.
  server.now = city(SMALL).until + HOUR;
  pass(1);
  expect(city(SMALL).state).toBe(CityState.FOUGHT_FOR);
  const { groups } = ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  // Clients get each troop as text separated by commas, with its number in front. That number is
  // saved with the troop, so it still identifies it on the rebuilt battlefield.
  const fields = groups.map((text) => text.split(',')).find(([uid]) => uid === `${city(SMALL).troops[0].uid}`)!;
  const [LEFT, KILLS] = [4, 11];
  // The strength is sent as a whole number, rounded up, so `left` has to be rounded in the same
  // way.
  expect([Number(fields[LEFT]), Number(fields[KILLS])]).toEqual([Math.ceil(left), kills]);
});

it('limits how often a legion and its members use their skills in a war', () => {
  legionFor(ANNA).level = 9;
  beginWar(server, city(SMALL), legionFor(ANNA).uid);
  const use = (id: number, factionSkill: boolean) =>
    ask(ANNA, 'ProtoFaction_FactionUseDayBuffReq', { id, factionSkill });
  // The skill works in the war that the player has opened. He has opened none yet, so the request
  // is refused, and this attempt does not count as a use.
  expect(use(RESERVES, true)).toBe(REFUSED);
  ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  expect(use(RESERVES, true)).toMatchObject({ cityId: SMALL, strMap: { addInfo: expect.stringMatching(/^\d:1$/) } });
  expect(city(SMALL).troops).toMatchObject([{ player: ANNA, side: Side.ATTACK }]);
  // The uses of the legion and of the member are counted separately: the skill of the member still
  // works once after that of the legion is used up, and its second use fails.
  expect([use(RESERVES, true), typeof use(CRY, false), use(CRY, false)]).toEqual([
    Text.NO_USES_LEFT,
    'object',
    Text.NO_USES_LEFT,
  ]);
});

it('ends a war without attackers', () => {
  beginWar(server, city(SMALL), legionFor(BORIS).uid);
  // Nobody sends troops, and such a war ends after about ten minutes. The 620 seconds leave some
  // room for the end.
  pass(620);
  expect(city(SMALL)).toMatchObject({ owner: 0, state: CityState.PEACE, attacker: 0 });
});

it.each([SMALL, LARGE])("blocks only the attackers' legion after a war without a fight for city %i", (id) => {
  const goal = city(id);
  handOver(server, goal, legionFor(BORIS).uid);
  beginWar(server, goal, legionFor(ANNA).uid);
  pass(620);
  legionFor(BORIS).level = 3;
  // The same mission counts 1 after a real victory in the first test. A defence without a fight
  // must leave it at 0.
  expect(ask(BORIS, 'ProtoFaction_FactionGetLvMissionReq')).toMatchObject({
    missions: expect.arrayContaining([{ id: 403, reachNum: 0, state: 0 }]),
  });
  // The second war is for a city without an owner, so the later checks cannot depend on Boris
  // being the defender.
  handOver(server, goal, 0);
  beginWar(server, goal, legionFor(ANNA).uid);
  pass(620);
  const recordFor = (uid: number) => cityRecord(server, players[uid - 1], goal);
  // A small city can be attacked at once, so the side that the legion would have is enough. For a
  // large one, the declaration itself is what may be refused.
  const tryAttack = (uid: number) =>
    id === SMALL
      ? sideOf(server, legionFor(uid), goal) === Side.ATTACK
      : ask(uid, 'ProtoFaction_FactionDeclareWarReq', { cityId: id });
  // The protection lasts one hour for a small city and three hours (10,800 seconds) for a large
  // one. It starts when the war ends, some seconds before `pass` returns, hence the tolerance of
  // 30 seconds below.
  const until = server.now + (id === SMALL ? HOUR : 10_800);
  expect(recordFor(ANNA).cityStatus).toBe(CityState.PROTECTED);
  expect(Math.abs(recordFor(ANNA).endTime! - until)).toBeLessThan(30);
  expect(recordFor(BORIS).cityStatus).toBe(CityState.PEACE);
  expect(tryAttack(ANNA)).toBe(id === SMALL ? false : Text.CITY_PROTECTED);
  server.now = until;
  expect(tryAttack(ANNA)).toEqual(id === SMALL ? true : expect.objectContaining({ cityId: id }));
});

it('ends a series of hopeless attacks after half an hour', () => {
  // Each round lasts nine minutes, less than the ten after which a war without attackers ends, so
  // every new hopeless attack prolongs the war.
  const wars = Array.from({ length: 5 }, () => {
    // Stops sending troops once the legion is blocked, which is the case in the last round.
    if (sideOf(server, legionFor(ANNA), city(SMALL)) === Side.ATTACK)
      joinWar(server, city(SMALL), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1 });
    pass(540);
    return city(SMALL).state === CityState.FOUGHT_FOR;
  });
  // The looks are at 540, 1080, 1620, 2160 and 2700 seconds. The limit of 1800 seconds lies
  // between the third and the fourth.
  expect(wars).toEqual([true, true, true, false, false]);
});

it.each([0, 4])(
  'blocks a city for a minute after an attack was withdrawn after %i seconds, and then only for that player',
  (seconds) => {
    giveGroup(ANNA);
    ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
    sendGroup(ANNA, Side.ATTACK);
    pass(seconds);
    ask(ANNA, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
    pass(62);
    const mayAttack = () => [ANNA, BORIS].map((uid) => sideOf(server, legionFor(uid), city(SMALL)) === Side.ATTACK);
    // `sideOf` judges by the legion, which may attack again after a minute. The player who
    // withdrew is still refused when he sends a group himself.
    expect([mayAttack(), sendGroup(ANNA, Side.ATTACK)]).toEqual([[true, true], Text.CITY_PROTECTED]);
    expect(cityRecord(server, players[0], city(SMALL)).cityStatus).toBe(CityState.PROTECTED);
    pass(1800);
    expect(sendGroup(ANNA, Side.ATTACK)).toMatchObject({ cityId: SMALL });
  },
);

it('does not show a city as protected to its owner who has called his defenders home after a withdrawn attack', () => {
  handOver(server, city(SMALL), legionFor(BORIS).uid);
  for (const [uid, side] of [
    [ANNA, Side.ATTACK],
    [BORIS, Side.DEFENCE],
  ]) {
    giveGroup(uid);
    ask(uid, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
    sendGroup(uid, side);
  }
  // The attacker must leave first. Then the defender has no enemies and may go too.
  for (const uid of [ANNA, BORIS]) ask(uid, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
  pass(62);
  const statuses = players.map((player) => cityRecord(server, player, city(SMALL)).cityStatus);
  expect(statuses).toEqual([CityState.PROTECTED, CityState.PEACE]);
});

it('protects a city from the defeated legion only, or from everybody after it has changed hands', () => {
  const CLARA = 3;
  const clara = newPlayer(CLARA);
  // `testWorld` works with this same array, so a player added here can send requests like the
  // other two.
  players.push(clara);
  Object.assign(attributesOf(clara), { [LEVEL]: 20, [GOLD]: 1000, [VIP_LEVEL]: 2, [POWER]: 1000 });
  ask(CLARA, 'ProtoFaction_FactionCreateReq', { name: 'Foxes', iconName: 'FOX', iconStr: '1100:1:#ffffff' });
  const goal = city(SMALL);
  // The 700 seconds are longer than a war without attackers lasts, so even an attack that fails at
  // once is over when the function returns.
  const attack = (uid: number, power: number) => {
    joinWar(server, goal, legionFor(uid), { player: uid, group: 0, side: Side.ATTACK, power });
    pass(700);
  };
  const mayAttack = (uid: number) => sideOf(server, legionFor(uid), goal) === Side.ATTACK;
  handOver(server, goal, legionFor(BORIS).uid);
  attack(ANNA, 1);
  // The city was defended and has kept its owner, so only the defeated legion is blocked.
  expect([goal.owner, mayAttack(ANNA), mayAttack(CLARA)]).toEqual([legionFor(BORIS).uid, false, true]);
  attack(CLARA, 1e12);
  // The city has a new owner, so now everybody is blocked, also the legion that has just lost it.
  expect([goal.owner, mayAttack(ANNA), mayAttack(BORIS)]).toEqual([legionFor(CLARA).uid, false, false]);
  pass(HOUR);
  expect([mayAttack(ANNA), mayAttack(BORIS)]).toEqual([true, true]);

  // The legions of Boris and Clara conquer the city from each other in turn.
  attack(BORIS, 1e12);
  // Boris takes back what he lost a short time ago. This protects the city from Clara, whom he has
  // defeated, but not from Anna: otherwise two legions could keep others out by taking turns.
  expect([goal.owner, mayAttack(ANNA), mayAttack(CLARA)]).toEqual([legionFor(BORIS).uid, true, false]);
  const statuses = [ANNA, CLARA].map((uid) => cityRecord(server, players[uid - 1], goal).cityStatus);
  expect(statuses).toEqual([CityState.PEACE, CityState.PROTECTED]);
  handOver(server, goal, 0);
  attack(CLARA, 1e12);
  expect([goal.owner, mayAttack(ANNA)], 'also after the city was given up').toEqual([legionFor(CLARA).uid, true]);
  // After a day the earlier change of hands no longer counts, so the next conquest protects the
  // city from everybody again.
  server.now += DAY;
  attack(BORIS, 1e12);
  expect([goal.owner, mayAttack(ANNA)], 'a day later').toEqual([legionFor(BORIS).uid, false]);
});

it('lets only members with the right rally the legion to a city, a few times a day', () => {
  const rally = (uid: number, cityId: number) =>
    ask(uid, 'ProtoFaction_FactionFireOnCityReq', { cityId, fireOrNot: 1 });
  // Anna has founded her legion. She must become a plain member to lack the right.
  legionFor(ANNA).members[ANNA].job = Job.MEMBER;
  expect(rally(ANNA, SMALL)).toBe(Text.POST_FORBIDS);
  beginWar(server, city(SMALL), legionFor(BORIS).uid);
  endWar(server, city(SMALL), true);
  expect(rally(BORIS, SMALL), 'the war is over').toBe(Text.NO_WAR_HERE);
  pass(3);
  // The city numbers 1 to 3 are also the expected counts. The first count is 1, so the refused
  // rally just before has not used up any.
  for (const id of [1, 2, 3]) expect(rally(BORIS, id)).toMatchObject({ fireTimes: id });
  expect([rally(BORIS, 4), rally(BORIS, LARGE)]).toEqual([Text.NO_RALLIES_LEFT, Text.NO_RALLIES_LEFT]);
});

// Columns: hour, minute, hour at which wars end, hour at which they begin again, expected truce.
// With a warning time of 600 seconds, 22:50 is exactly 600 seconds before 23:00 and not yet near,
// while 22:51 is. At 9:00 the truce is already over. Equal hours mean that there is no truce.
it.each([
  [8, 59, 23, 9, Truce.ACTIVE],
  [9, 0, 23, 9, Truce.NONE],
  [22, 50, 23, 9, Truce.NONE],
  [22, 51, 23, 9, Truce.NEAR],
  [23, 0, 23, 9, Truce.ACTIVE],
  [23, 59, 0, 0, Truce.NONE],
])('at %i:%i with wars until %i and from %i on the truce is %i', (hour, minute, end, start, truce) => {
  expect(truceAt(hour, minute, end, start, 600)).toBe(truce);
});

it('declares a truce around the war for the throne if at least two legions take part', () => {
  // Rounds down to midnight, then goes five days ahead to the hour at which the war maps open.
  const begins = Math.floor(START / DAY) * DAY + 5 * DAY + WAR_MAPS_OPEN_AT;
  const stateAt = (time: number) => {
    server.now = time;
    const isMarchFree = sideOf(server, legionFor(ANNA), city(SMALL)) === Side.ATTACK;
    return [truceOf(server), isMarchFree];
  };
  // At this time there would be a truce, but the legions are not grouped for the throne yet, so
  // wars go on.
  expect(stateAt(begins)).toEqual([Truce.NONE, true]);
  groupLegions(server);
  // The warning begins 1200 seconds before the war for the throne, and the truce 600 seconds
  // before it. Both limits belong to the later period, and second 2400 after the opening still
  // belongs to the truce. A truce that is merely near does not stop attacks.
  expect([-1201, -1200, -600, 2400, 2401].map((seconds) => stateAt(begins + seconds))).toEqual([
    [Truce.NONE, true],
    [Truce.NEAR, true],
    [Truce.ACTIVE, false],
    [Truce.ACTIVE, false],
    [Truce.NONE, true],
  ]);
  // `stateAt` has left the clock just after the truce, so it is set back into it.
  server.now = begins;
  const refusals = [
    ask(ANNA, 'ProtoFaction_FactionDeclareWarReq', { cityId: LARGE }),
    ask(ANNA, 'ProtoFaction_FactionFireOnCityReq', { cityId: SMALL, fireOrNot: 1 }),
  ];
  expect(refusals).toEqual([Text.NOT_IN_TRUCE, Text.NOT_IN_TRUCE]);
});

it('lowers the level of a city by writs, but not of the own city, and not below its lowest level', () => {
  const WRIT = 33008;
  const goal = city(SMALL);
  // The city still has the level with which it started, which is also its lowest one.
  const least = goal.level;
  goal.level += 2;
  bagOf(players[0])[WRIT] = 9;
  // Reads one number of the first guard from the list for clients. It must fall with the level,
  // because `lowerLevel` replaces the guards by weaker ones.
  const guard = () => {
    const { groups } = ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
    return Number(groups[0].split(',')[3]);
  };
  const strong = guard();
  const lower = (num: number) =>
    ask(ANNA, 'ProtoItem_ItemUseItemReq', {
      itemInfo: [{ itemId: WRIT, num: BigInt(num), buyNum: 0, shopId: 0 }],
      itemDefStr: `${SMALL}`,
    });
  // A refusal is a plain error number, a success is an object. Three levels would go one below the
  // lowest, so nothing may happen.
  expect(typeof lower(3)).toBe('number');
  lower(2);
  // Of 9 writs, 7 are left: the two that worked are gone, and the refused request has cost none.
  expect([goal.level, bagOf(players[0])[WRIT], guard() < strong]).toEqual([least, 7, true]);
  // The level is one above the lowest again, so only the ownership can be the reason for the
  // refusal.
  Object.assign(goal, { level: least + 1, owner: legionFor(ANNA).uid });
  expect(typeof lower(1)).toBe('number');
});

it('sends the result of a war to those who have opened it, but not to those who watched an earlier one', () => {
  const receivers: number[][] = [];
  // Keeps who was to receive the result, not the result itself.
  const pushTo = (listeners: { player: Player }[], name: RequestName) =>
    name === 'ProtoCityWar_CityWarBroadWarEndReq' && receivers.push(listeners.map(({ player }) => player.uid));
  Object.assign(server, { everyone: players.map((player) => ({ player, push() {} })), pushTo });
  const attack = (uid: number) => {
    city(SMALL).garrison = 0;
    ask(uid, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
    joinWar(server, city(SMALL), legionFor(uid), { player: uid, group: 0, side: Side.ATTACK, power: 1e12 });
    pass(300);
    expect(city(SMALL).owner).toBe(legionFor(uid).uid);
  };
  attack(ANNA);
  // Skips the protection that Anna's conquest has brought, so that Boris may attack.
  server.now += DAY;
  pass(1);
  attack(BORIS);
  // Anna opened the first war and not the second. The end of a war forgets its watchers, so the
  // second list must contain Boris alone.
  expect(receivers).toEqual([[ANNA], [BORIS]]);
});

it('sends NPC armies to attack cities, which any legion may defend', () => {
  server.now += HOUR;
  pass(1);
  const goals = [...table('CITY').keys()].map((id) => city(Number(id))).filter(({ army }) => army);
  expect(goals.map(({ id }) => cityRow(id).cityType).sort()).toEqual([1, 2, 3, 4]);
  // Sorted by type, the first goal will be defended by Anna and the second will be overrun.
  const [defended, lost] = goals.sort((a, b) => cityRow(a.id).cityType - cityRow(b.id).cityType);
  handOver(server, lost, legionFor(BORIS).uid);
  // Raises the level so that it has room to fall, and removes the guards so that the NPC army
  // wins.
  lost.level += 3;
  const level = lost.level;
  lost.garrison = 0;
  const { name: atkName, groups: atkTotalNpc } = row('CITYATKNPC', defended.army!.id)!;
  const waits = { timeLeft: defended.army!.at, atkTotalNpc, atkName };
  expect(ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: defended.id })).toMatchObject(waits);
  const marches = { info: { atkRemain: defended.army!.at, atkNpcId: defended.army!.id } };
  expect(ask(BORIS, 'ProtoCityWar_CityWarGetOneCityInfoReq', { cityId: defended.id })).toMatchObject(marches);
  const armies = { atkNpcNum: atkTotalNpc, totalAtkNpcNum: atkTotalNpc };
  expect(ask(BORIS, 'ProtoCityWar_CityWarArmyListReq', { cityId: defended.id })).toMatchObject(armies);
  // The army is still on its way, so the legion may attack the city as usual. After its arrival
  // the same call must give the side of the defenders.
  expect(sideOf(server, legionFor(ANNA), defended)).toBe(Side.ATTACK);
  const ends: unknown[] = [];
  const pushTo = (_listeners: unknown, name: RequestName, end: { occupyId: number }) =>
    name === 'ProtoCityWar_CityWarBroadWarEndReq' && ends.push(end.occupyId);
  Object.assign(server, { pushTo });
  server.now += HOUR;
  pass(1);
  expect(cityRecord(server, players[0], defended)).toMatchObject({ warType: WarType.NPC, atkRemain: 0 });
  expect(sideOf(server, legionFor(ANNA), defended)).toBe(Side.DEFENCE);
  const troop = { player: ANNA, group: 0, side: Side.DEFENCE, power: 1e12 };
  joinWar(server, defended, legionFor(ANNA), troop);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: defended.id });
  pass(1);
  // Anna's entry exists since she joined and a second has passed. Its value is 0, so the ranking
  // shows exactly the 2 added here.
  defended.army!.defenders[ANNA] += 2;
  expect(ask(BORIS, 'ProtoCityWar_CityWarAtkNpcRankReq')).toMatchObject({
    rank: [{ playerUid: 1n, killNum: 2 }],
    ranking: 0,
  });
  pass(900);
  // Both wars are over. The defended city is protected and has lost its army entry, and the
  // overrun one has fallen by one level.
  expect([defended.state, defended.army, lost.level]).toEqual([CityState.PROTECTED, undefined, level - 1]);
  // The legion of Boris keeps the city that the NPC army has overrun, but the result does not name it as the winner.
  expect([ends.includes(NPC_LEGION), ends.includes(legionFor(BORIS).uid), lost.owner]).toEqual([
    true,
    false,
    legionFor(BORIS).uid,
  ]);
  const mails = mailboxOf(players[0], server.now).mails.map(({ template }) => template);
  expect(mails).toEqual(expect.arrayContaining([PRIZE_MAIL, CITY_DEFENDED_MAIL]));
});

/**
 * Names no city, so the player must first open one with `ProtoCityWar_CityWarEnterReq`. The group
 * has the number 1 that `giveGroup` uses.
 */
const sendGroup = (uid: number, patchType: Side) =>
  ask(uid, 'ProtoCityWar_CityWarDispatchGroupReq', { patchType, groupUid: 1 });

/** Gives the player a group that can be sent to wars. */
function giveGroup(uid: number): Group {
  const player = players[uid - 1];
  // Enough food that the costs of moving the group do not matter in any test.
  attributesOf(player)[FOOD] = 1e6;
  const team = Object.keys(heroesOf(player)).slice(0, 3).join();
  // Replaces a group that already has number 1. The returned object is the stored one, so tests
  // can watch its state change.
  return (groupsOf(player).all[1] = Object.assign(newGroup(player, server.now), { name: 'Van', heroes: team }));
}

it('lets a player join a war of his legion, but not begin one, for a city that his campaign has not reached', () => {
  const far = 4;
  const declare = (uid: number) => ask(uid, 'ProtoFaction_FactionDeclareWarReq', { cityId: LARGE });
  giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: far });
  expect([declare(BORIS), sendGroup(BORIS, Side.ATTACK)]).toEqual([REFUSED, Text.NO_WAR_HERE]);
  // Calls the server function directly, because a request from Boris would be refused. Once his
  // legion has declared war, he may send his group, even before the fight begins.
  declareWar(server, city(far), legionFor(BORIS));
  expect(sendGroup(BORIS, Side.ATTACK)).toMatchObject({ cityId: far });
});

it('lets everybody help against an approaching NPC army, and a legion attack before it is near', () => {
  server.now += HOUR;
  pass(1);
  const goal = [...table('CITY').keys()]
    .map((id) => city(Number(id)))
    .find(({ id, army }) => army && cityRow(id).cityType === 1)!;
  const helper = giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: goal.id });
  sendGroup(BORIS, Side.DEFENCE);
  expect(helper.state).toBe(HeroState.CITY_WAR);
  beginWar(server, goal, legionFor(ANNA).uid);
  // `began` has sent Boris home: he is listed as a defender, but his legion is not the owner of
  // the city, so he counts as a helper against the NPC army.
  expect(helper.state).toBe(HeroState.NORMAL);
  expect(cityRecord(server, players[0], goal)).toMatchObject({ warType: WarType.LEGION });
  expect([ANNA, BORIS].map((uid) => sideOf(server, legionFor(uid), goal))).toEqual([Side.ATTACK, Side.NONE]);
  expect(sendGroup(BORIS, Side.ATTACK), 'another legion already attacks').toBe(Text.OTHERS_WAR);
  endWar(server, goal, true);
  // The legion has conquered the city, not defended it against the NPC army, so there is no mail
  // for defenders.
  expect(mailboxOf(players[0], server.now).mails.filter(({ template }) => template === CITY_DEFENDED_MAIL)).toEqual([]);
});

it('offers groups in the barracks only the side on which they may fight', () => {
  giveGroup(ANNA);
  ask(ANNA, 'ProtoFaction_FactionAssembleArmyReq', { groupUid: 1 });
  const offered = () => ask(ANNA, 'ProtoFaction_FactionGetDispatchInfoReq', { cityId: SMALL });
  // Boris has no troops in the city and Anna neither, so the side comes from `onlySide`. The 1 in
  // `lvMap` means that at least one side is open.
  expect(offered()).toEqual({ lvMap: { [ANNA]: 1 }, patchMap: { [ANNA]: Side.ATTACK } });
  handOver(server, city(SMALL), legionFor(ANNA).uid);
  expect(offered()).toEqual({ lvMap: { [ANNA]: 1 }, patchMap: { [ANNA]: Side.DEFENCE } });
});

it('sends all groups home from a city that is given up, which is not possible after a declaration of war', () => {
  handOver(server, city(LARGE), legionFor(BORIS).uid);
  const group = giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: LARGE });
  sendGroup(BORIS, Side.DEFENCE);
  ask(ANNA, 'ProtoFaction_FactionDeclareWarReq', { cityId: LARGE });
  const giveUp = () => ask(BORIS, 'ProtoFaction_FactionGiveUpCityReq', { cityId: LARGE });
  // The state is read after the refused request, which must leave the defenders where they are.
  expect([giveUp(), group.state]).toEqual([Text.NOT_DURING_WAR, HeroState.CITY_WAR]);
  endWar(server, city(LARGE), false);
  sendGroup(BORIS, Side.DEFENCE);
  expect(group.state).toBe(HeroState.CITY_WAR);
  giveUp();
  expect([city(LARGE).owner, city(LARGE).troops, group.state]).toEqual([0, [], HeroState.NORMAL]);
});

it.each([
  ['fell', HeroCityWarState.DEAD],
  ['fights', HeroCityWarState.COMBAT],
])(
  'keeps a team that %s out of the war from which it is called home, but nobody who leaves his legion',
  (_how, second) => {
    const group = giveGroup(ANNA);
    beginWar(server, city(SMALL), legionFor(ANNA).uid);
    ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
    sendGroup(ANNA, Side.ATTACK);
    // Sets the state directly, as a fight would have. The clock then jumps without running a
    // second, so no real duel can change it.
    changeGroup(server, players[0], group, { second });
    server.now += 3;
    ask(ANNA, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
    expect([group.state, sendGroup(ANNA, Side.ATTACK)]).toEqual([HeroState.NORMAL, Text.FALLEN_IN_THIS_WAR]);
    // Being kept out belongs to one war. After this one ends and another begins, the same group
    // may fight again.
    endWar(server, city(SMALL), false);
    beginWar(server, city(SMALL), legionFor(ANNA).uid);
    sendGroup(ANNA, Side.ATTACK);
    expect(group.state).toBe(HeroState.CITY_WAR);
    changeGroup(server, players[0], group, { second: HeroCityWarState.COMBAT });
    leaveLegion(server, legionFor(ANNA), players[0]);
    expect([group.state, city(SMALL).troops]).toEqual([HeroState.NORMAL, []]);
    // Leaving the legion in the middle of a fight brings the group home too, but must not mark it
    // as fallen.
    expect(hasFallen(city(SMALL), players[0], group)).toBe(false);
  },
);

it('lets a defender without enemies leave the war and return with the same fatigue, unless new enemies have just come', () => {
  handOver(server, city(SMALL), legionFor(BORIS).uid);
  const group = giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  const attack = () =>
    joinWar(server, city(SMALL), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1 });
  const callHome = () => ask(BORIS, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
  // Without guards, the group of Boris has to fight the attacker itself.
  city(SMALL).garrison = 0;
  sendGroup(BORIS, Side.DEFENCE);
  attack();
  pass(2);
  expect(group.second).toBe(HeroCityWarState.COMBAT);
  // Interrupts the duel. The group belongs to the player and not to the world, so `group` stays
  // valid, but its state must be corrected when the battlefield is rebuilt.
  restart();
  pass(30);
  expect([city(SMALL).state, group.second]).toEqual([CityState.FOUGHT_FOR, HeroCityWarState.NORMAL]);
  callHome();
  expect([group.state, sendGroup(BORIS, Side.DEFENCE)]).toEqual([
    HeroState.NORMAL,
    expect.objectContaining({ cityId: SMALL }),
  ]);
  // The victory before the restart is still counted after the way home and back, so going home
  // does not make the group fresh again.
  expect(city(SMALL).troops[0].worn?.kills).toBe(1);
  attack();
  pass(1);
  expect([callHome(), group.state]).toEqual([Text.TEAM_FIGHTS, HeroState.CITY_WAR]);
});

it('keeps the losses of a group that takes off its equipment before it is called home', () => {
  const piece: Piece = { uid: 1, id: SWORD, rolls: ['atk_100000_0_0'], suit: 1 };
  equipmentOf(players[1]).pieces[1] = piece;
  handOver(server, city(SMALL), legionFor(BORIS).uid);
  city(SMALL).garrison = 0;
  giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  sendGroup(BORIS, Side.DEFENCE);
  const { power } = city(SMALL).troops[0];
  // With this random number, the defender wins and keeps three quarters of his strength.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0.99);
  joinWar(server, city(SMALL), legionFor(ANNA), {
    player: ANNA,
    group: 0,
    side: Side.ATTACK,
    power: power / 2,
  });
  pass(30);
  // Takes the piece off without a request. The group then goes home with a much smaller power than
  // it fought with, and puts the piece on again before it returns.
  piece.suit = 0;
  ask(BORIS, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
  piece.suit = 1;
  sendGroup(BORIS, Side.DEFENCE);
  // The loss is kept as a share of the full strength: three quarters before, three quarters after.
  // Comparing the strength that was left with the reduced power would hide the loss.
  expect(city(SMALL).troops[0].power / power).toBeCloseTo(0.75);
});

it('keeps the undefeated groups of the owner in a defended city until they are called home', () => {
  const goal = city(SMALL);
  handOver(server, goal, legionFor(BORIS).uid);
  const group = giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  sendGroup(BORIS, Side.DEFENCE);
  // Reads everything anew on each call, so the same helper can check the garrison after each war.
  const guards = () => [goal.troops.map(({ player }) => player), group.state, group.second];
  const stays = [[BORIS], HeroState.CITY_WAR, HeroCityWarState.NORMAL];
  const { defGroupsInfo } = ask(BORIS, 'ProtoCityWar_CityWarArmyListReq', { cityId: SMALL });
  expect(defGroupsInfo[0].split(',')[4], 'the group waits').toBe('0');
  joinWar(server, goal, legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1 });
  pass(700);
  // `keepGarrison` has kept the group in the city and restored its strength. It is still in the
  // state of a city war, but ready instead of fighting.
  expect([goal.state, ...guards()]).toEqual([CityState.PEACE, ...stays]);
  // The garrison also stays after a war without a fight.
  beginWar(server, goal, legionFor(ANNA).uid);
  pass(620);
  expect([goal.state, ...guards()]).toEqual([CityState.PEACE, ...stays]);
  ask(BORIS, 'ProtoGroups_GroupsSetBackReq', { groupUid: 1 });
  expect(guards()).toEqual([[], HeroState.NORMAL, HeroCityWarState.NORMAL]);
  // Defeated groups do not stay, and no group of the old owner stays in a lost city.
  sendGroup(BORIS, Side.DEFENCE);
  joinWar(server, goal, legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  pass(100);
  // The city has a new holder, so `ended` sends all groups home, and the defeated one does not
  // keep its fallen state.
  expect([goal.owner, ...guards()]).toEqual([legionFor(ANNA).uid, [], HeroState.NORMAL, HeroCityWarState.NORMAL]);
  // A legion that retakes its city gets no protection, so its groups stay to defend it.
  pass(HOUR);
  Object.assign(goal, { garrison: 0 });
  sendGroup(BORIS, Side.ATTACK);
  pass(5);
  // The group came as an attacker. `keepGarrison` turns it into a defender, because its legion
  // owns the city now.
  expect([goal.owner, goal.state, goal.troops[0]?.side, ...guards()]).toEqual([
    legionFor(BORIS).uid,
    CityState.PEACE,
    Side.DEFENCE,
    ...stays,
  ]);
});

/** Plans a war between servers for this evening, and returns the time of its truce. */
function planTruce(): [from: number, to: number] {
  Object.assign(server, { season: { issue: 1, start: START - DAY, end: START + DAY } });
  const opens = Math.floor(START / DAY) * DAY + WAR_MAPS_OPEN_AT;
  // The same margins as around the war for the throne: from 600 seconds before the opening to 2400
  // seconds after it.
  return [opens - 600, opens + 2400];
}

/**
 * The copy passes through JSON, as saved data would. What is kept outside the slices, such as the
 * battlefields in a `WeakMap` by city object, does not belong to the new cities.
 */
const restart = () => {
  const { slices } = server.world;
  Object.assign(server, { world: new WorldSlices(JSON.parse(JSON.stringify(slices))) });
};

it.each([
  ['running', 0],
  ['stopped when the truce begins', 900],
])('pauses a war during a truce, with the server %s', (_how, sleep) => {
  const [from, to] = planTruce();
  handOver(server, city(SMALL), legionFor(BORIS).uid);
  city(SMALL).garrison = 1;
  // The war begins five seconds before the truce, and `pass(4)` stops one second before it. A
  // sleep of 900 seconds then skips the beginning of the truce, which the server must notice
  // afterwards.
  server.now = from - 5;
  joinWar(server, city(SMALL), legionFor(ANNA), { player: ANNA, group: 0, side: Side.ATTACK, power: 1e12 });
  pass(4);
  server.now += sleep;
  restart();
  pass(600);
  const record = () => cityRecord(server, players[1], city(SMALL));
  // The truce includes its last second `to`, so it is over at `to + 1`, and the minute for sending
  // troops ends at `to + 61`.
  const resumesAt = to + 61;
  expect(record()).toMatchObject({
    cityStatus: CityState.DECLARED,
    endTime: resumesAt,
    factionId: legionFor(BORIS).uid,
  });
  expect(ask(ANNA, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL })).toMatchObject({ timeLeft: resumesAt });
  // A second restart during the pause: the time at which the war resumes must be saved too.
  restart();
  server.now = to;
  pass(1);
  // The war resumes a minute after the truce, so that both sides can send troops.
  giveGroup(BORIS);
  ask(BORIS, 'ProtoCityWar_CityWarEnterReq', { cityId: SMALL });
  expect(sendGroup(BORIS, Side.DEFENCE)).toMatchObject({ cityId: SMALL });
  pass(60);
  expect(record()).toMatchObject({ cityStatus: CityState.FOUGHT_FOR, factionId: legionFor(BORIS).uid });
  pass(60);
  expect(city(SMALL).owner).toBe(legionFor(ANNA).uid);
});

it('gives attackers the same time to return after a truce as they had left before it', () => {
  const [from, to] = planTruce();
  // The war has no attackers and would end after 600 seconds. 400 of them pass before the truce,
  // so 200 are left.
  server.now = from - 400;
  beginWar(server, city(SMALL), legionFor(ANNA).uid);
  pass(401);
  server.now = to + 60;
  pass(190);
  const { cityStatus, endTime } = cityRecord(server, players[0], city(SMALL));
  // The war resumes at `to + 61` and has 200 seconds left, so it ends at about `to + 261`. The
  // clock is at `to + 250`, about 10 seconds before that. Another 13 seconds go past the end.
  expect([cityStatus, Math.abs(endTime! - server.now - 10) < 3]).toEqual([CityState.FOUGHT_FOR, true]);
  pass(13);
  expect(city(SMALL).state).toBe(CityState.PEACE);
});
