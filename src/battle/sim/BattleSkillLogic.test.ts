/*
 * Runs skills in a small arena and checks their outcome, from the choice of targets to damage,
 * delays, events and summons. Cases describe units by short skill specs, set an attack target,
 * then either call `doSkill` directly or advance the battle tick by tick. Where rolls matter, a
 * case supplies the list of random numbers. They are read in order through `randkey`, so an
 * additional draw in a cast shifts the rolls after it. Target selection is also called on its own
 * with a skill object made by hand, and a substitute play control collects what would be shown.
 */
import { describe, expect, it } from 'vitest';
import { arena, recordEvents, type ArenaOptions, type SkillSpec } from '../testing/arena';
import { BattleLog } from './BattleLog';
import type { SkillPlayData } from './SkillPlayData';
import { SkillProcData } from './SkillProcData';
import { SkillTargetScript } from './SkillTargetScript';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';
import { partOf } from '../../core/testing/partOf';

/** Casts the attacker's first skill at once, with the first defender as its target. */
function cast(
  skill: SkillSpec,
  options: ArenaOptions = {},
  more: SkillSpec[] = [],
  before?: (units: { atk: BattleUnitData[]; def: BattleUnitData[] }) => void,
) {
  const [first = {}, ...others] = options.attackers ?? [{}];
  // The tested skill must stay in front, because the cast below takes `skillList[0]`. Skills from
  // `more` follow it, so that it can name them as minor skills or trigger them.
  const place = arena({
    ...options,
    attackers: [{ ...first, skills: [skill, ...more, ...(first.skills ?? [])] }, ...others],
  });
  const { atk, def, battle, controller } = place;
  battle.setAtkTarget(atk[0].uni_c, def[0].uni_c);
  // Runs between the choice of the target and the cast, so a case can change hit points here and
  // the cast already sees the change.
  before?.(place);
  controller.doSkill(atk[0], atk[0].skillList[0]);
  return place;
}

describe('an attack uses random numbers', () => {
  // The first roll decides about dodging: with `canDodged`, 9999 is a dodge and 0 is a hit. It is
  // also drawn when the result is already certain, for a skill that cannot be dodged and for a
  // target that must dodge. A dodge ends the attack after this one draw, while a hit takes two
  // more. Leaving out a roll that seems useless would change the later ones.
  it.each<[string, SkillSpec, number[], string[], number, boolean]>([
    ['one when it is dodged', { canDodged: 1 }, [9999], [], 1, false],
    ['three when it hits', { canDodged: 1 }, [0, 9999, 5000], [], 3, true],
    ['three when it cannot be dodged', {}, [9999, 9999, 5000], [], 3, true],
    ['one when the target must dodge', {}, [0], ['mustdodge,1'], 1, false],
  ])('%s', (_name, skill, rands, buffs, draws, hits) => {
    const place = arena({ attackers: [{ skills: [skill] }], rands });
    const { atk, def, battle, controller } = place;
    for (const args of buffs) place.addBuff(def[0], args);
    battle.setAtkTarget(atk[0].uni_c, def[0].uni_c);
    controller.doSkill(atk[0], atk[0].skillList[0]);
    expect([battle.randkey, def[0].hp < 10000]).toEqual([draws, hits]);
  });

  it('starting again with the first after the fiftieth', () => {
    const { battle } = arena({ rands: Array.from({ length: 80 }, (_, i) => i) });
    // The list has 80 numbers, each equal to its index, but only the first 50 are used: draw 50
    // gives 49, and draw 51 gives 0 again.
    const drawn = Array.from({ length: 52 }, () => battle.getRamdon());
    expect([drawn[49], drawn[50], drawn[51]]).toEqual([49, 0, 1]);
  });
});

// Parameters are shares of 10000, applied to a plain hit of 1000. With two targets, a minor skill
// with 4000 divides 400 into 200 for each, so the first defender loses 1200. In the case with a
// miss, the main attack uses three rolls, the fourth (9999) makes the minor skill miss, and the
// triggered attack adds 500 with the last three. In the endless chain, 9700 is still created, but
// its `nxt` 9699 is already in `chainIds`; the two skills hit once each, which gives 2000.
it.each<[string, SkillSpec, SkillSpec[], ArenaOptions, number]>([
  ['a plain attack', {}, [], {}, 1000],
  ['defence reduces damage', {}, [], { defenders: [{ props: { def: 1000 } }] }, 500],
  ['a skill can ignore defence', { actParam: '10000,10000,0,0' }, [], { defenders: [{ props: { def: 1000 } }] }, 1000],
  ['parameters grow with the level', { actParam: '0,10000,0,0', lvparam: '2:1000,3:50', lv: 3 }, [], {}, 1300],
  ['a unit deals more damage to the job that it is strong against', {}, [], { defenders: [{ hero: 1008 }] }, 1200],
  [
    'damage grows with the number of living allies',
    { preAction: 'countalive', preParam: '2,1,100,10,hero,all,0' },
    [],
    { attackers: [{}, {}, {}, {}] },
    1400,
  ],
  [
    'damage depends on the remaining hit points of the caster',
    { preAction: 'countmyhp', preParam: '2,2000' },
    [],
    { attackers: [{ props: { hp: 5000 } }] },
    2500,
  ],
  [
    'a minor skill copies a share of the total damage',
    { nxt: 9700 },
    [{ id: 9700, when: 'chain', object: 'aliketarget', action: 'copydmg', actParam: '2000' }],
    {},
    1200,
  ],
  [
    'a minor skill divides a share of the damage among its targets',
    { nxt: 9700 },
    [{ id: 9700, when: 'chain', object: 'allenemy', action: 'changehp_dmg', actParam: '4000' }],
    { defenders: [{}, {}] },
    1200,
  ],
  [
    'a minor skill that misses triggers another skill',
    { nxt: 9700 },
    [
      { id: 9700, when: 'chain', object: 'aliketarget', action: 'changehp_dmg', actParam: '4000', canDodged: 1 },
      { when: 'onmiss', actParam: '0,5000,0,0' },
    ],
    { rands: [5000, 9999, 5000, 9999, 5000, 9999, 5000] },
    1500,
  ],
  [
    'a chain of minor skills that returns to its main skill ends there',
    { id: 9699, nxt: 9700 },
    [{ id: 9700, when: 'chain', object: 'aliketarget', nxt: 9699 }],
    {},
    2000,
  ],
])('deals the right damage: %s', (_name, skill, more, options, damage) => {
  // Counts everything that the first defender has lost from its 10000 hit points, so hits of minor
  // and triggered skills are included.
  expect(10000 - cast(skill, options, more).def[0].hp).toBe(damage);
});

it('strengthens normal attacks on targets with a certain buff by a bonus skill', () => {
  const place = arena({
    attackers: [
      { skills: [{ when: 'normal' }, { when: 'onnatk', objParam: 'blood', action: 'lastatk', actParam: '0,5000' }] },
    ],
  });
  const { atk, def, battle, controller, addBuff } = place;
  battle.setAtkTarget(atk[0].uni_c, def[0].uni_c);
  // The bonus depends on this buff, so it must be on the target before the cast.
  addBuff(def[0], 'blood,9,0,0');
  controller.doSkill(atk[0], atk[0].skillList[0]);
  // The normal attack takes 1000, and the bonus skill's 5000 adds half of that: 10000 - 1500 =
  // 8500.
  expect(def[0].hp).toBe(8500);
});

describe('targets', () => {
  // Attackers 1 to 4 and defenders 1 to 3; the fourth attacker and the third defender are dead, the second attacker
  // bleeds.
  const field = () => {
    const place = arena({
      attackers: [{ army: {} }, { props: { atk: 50 } }, { props: { atk: 70 } }, {}],
      defenders: [{ props: { atk: 500, hp: 100 } }, { props: { atk: 900 } }, {}],
      rands: [5000],
    });
    const { atk, def, battle, addBuff, hit } = place;
    addBuff(atk[1], 'blood,9,0,0');
    // More than the 10000 hit points of a unit, so this kills it.
    hit(atk[3], -20000);
    hit(def[2], -20000);
    battle.setAtkTarget(atk[0].uni_c, def[0].uni_c);
    // Makes the second defender the one who attacks a1, which is what `attacker` looks for. The
    // target of a1 itself remains d1.
    battle.setAtkTarget(def[1].uni_c, atk[0].uni_c);
    // Whatever the setup has drawn is forgotten, so the last column of the table counts only the
    // draws of the target selection.
    battle.randkey = 0;
    return place;
  };
  // Places count from 0 but names from 1. A soldier shares the place of its hero and differs only
  // by the "s": a1 and a1s.
  const name = (unit: BattleUnitData) => `${unit.isAtt ? 'a' : 'd'}${unit.place + 1}${unit.type === 2 ? 's' : ''}`;

  // The order of the entries in `by_prop` matters: `side:2,atk:max` finds only d2, which has the
  // highest attack of the defenders, but `atk:max,side:2` finds both living defenders. `postobj`
  // steps in when the first search finds nobody, as with `enemyhasbuff`. Asking for more units
  // than are alive gives those that there are, still with one draw.
  it.each<[SkillSpec, string | undefined, number]>([
    [{ object: 'self' }, 'a1', 0],
    [{ object: 'atktarget' }, 'd1', 0],
    [{ object: 'attacker' }, 'd2', 0],
    [{ object: 'myarmy' }, 'a1s', 0],
    [{ object: 'myhero' }, undefined, 0],
    [{ object: 'allteam' }, 'a1 a1s a2 a3', 0],
    [{ object: 'allenemy' }, 'd1 d2', 0],
    [{ object: 'oneteam' }, 'a2', 1],
    [{ object: 'oneteamdead' }, 'a4', 1],
    [{ object: 'myherodead' }, 'a4', 0],
    [{ object: 'ourhasbuff', objParam: 'blood' }, 'a2', 0],
    [{ object: 'oneenemy' }, 'd2', 1],
    [{ object: 'random' }, 'a3', 1],
    [{ object: 'someteam', objParam: '2' }, 'a2 a3', 1],
    [{ object: 'someenemy', objParam: '5' }, 'd2 d1', 1],
    [{ object: 'enemyhasbuff', objParam: 'blood' }, '', 0],
    [{ object: 'enemyhasbuff', objParam: 'blood', postobj: 'oneenemy' }, 'd2', 1],
    [{ object: 'by_prop', objParam: 'side:2,atk:max' }, 'd2', 0],
    [{ object: 'by_prop', objParam: 'atk:max,side:2' }, 'd1 d2', 0],
    [{ object: 'by_prop', objParam: 'side:1,hasbuff:blood' }, 'a2', 0],
    [{ object: 'by_propex', objParam: 'side:2,atk:>=:600' }, 'd2', 0],
    [{ object: 'allenemy', object2: 'by_prop', objParam2: 'side:2,hp:min' }, 'd1', 0],
    [{ object: 'by_hero', objParam: '2,1001' }, 'd1', 0],
    [{ object: 'by_hero', objParam: '2,2001' }, 'd1 d2', 0],
    [{ object: 'selfrange', objParam: '1,0,2' }, 'a1 a2', 0],
    [{ object: 'atktargetrange', objParam: '2,1,2' }, 'd2', 0],
    [{ object: 'farthester', objParam: '2' }, 'd1', 0],
    [{ object: 'nobody' }, undefined, 0],
  ])('%j: %s', (columns, found, draws) => {
    const { atk, battle } = field();
    const unit = atk[0];
    const skill = {
      action: 'atk',
      object2: '',
      postobj: '',
      ...columns,
      objParamArr: [],
      objParam2Arr: [],
      postParamArr: [],
    } as Record<string, unknown>;
    for (const [array, column] of [
      ['objParamArr', 'objParam'],
      ['objParam2Arr', 'objParam2'],
    ]) {
      // Gives the selection its parameters in split form: "side:2,atk:>=:600" becomes [["side",
      // "2"], ["atk", ">=", "600"]], and a column that is not set becomes an empty list.
      skill[array] = String(columns[column] ?? '')
        .split(',')
        .filter(Boolean)
        .map((entry) => (entry.includes(':') ? entry.split(':') : entry));
    }
    const targets = SkillTargetScript.selectTarget(
      SkillProcData.create(battle, unit, partOf(skill)),
      battle,
      skill as never,
      unit,
      battle.getAtkTarget(unit.uni_c),
    );
    // Two kinds of failure are kept apart here: no list at all gives undefined, and an empty list
    // gives an empty string.
    expect([targets?.map(name).join(' '), battle.randkey]).toEqual([found, draws]);
  });

  it('are shared by the casts of one event: a unit removed by one cast is missing for the next', () => {
    const { atk, battle, hit } = field();
    const skill = { action: 'atk', object: 'trigger', object2: '', postobj: '' } as never;
    const trigger = [atk[3], atk[3], atk[1]];
    // Both casts get the same array, not copies. The first one takes a dead unit out of it and
    // leaves a4 and a2; the second starts from these two and leaves a2. With a copy for each cast,
    // both would find "a4 a2".
    const casts = [1, 2].map(() => Object.assign(SkillProcData.create(battle, atk[0], skill), { trigger }));
    const found = casts.map((skillCast) =>
      SkillTargetScript.selectTarget(skillCast, battle, skill, atk[0], undefined)!.map(name).join(' '),
    );
    // After a removal the next unit is not checked, so the second dead unit stays.
    expect(found).toEqual(['a4 a2', 'a2']);
    // A unit that is already dead loses nothing more, so the hit reports a change of 0.
    expect(hit(atk[3], -1)).toBe(0);
  });
});

it('applies a hit in the first middle tick after its delay, a projectile after its flight', () => {
  const land = (skill: SkillSpec) => {
    // The long cooldown rules out a second cast while the ticks are counted, so the measured hit
    // belongs to the first one.
    const { def, steps, battle } = cast({ ...skill, cdTime: 99999 });
    for (let loop = 0; loop < 200; loop++) {
      if (def[0].hp < 10000) return battle.loopcount + 1;
      steps(1);
    }
    return -1;
  };
  // Without a delay the target is hit within `doSkill`, before any tick. `loopcount` is still -1
  // then, which gives 0.
  expect(land({})).toBe(0);
  expect(land({ skAction: 101 })).toBe(15);
  // The projectile is fired after 300 ms, in which the units walk towards each other. It flies the remaining distance
  // at 600 pixels per second.
  expect(land({ skAction: 103, bulleteff: 51 })).toBe(45);
});

it('prepares a power skill for 600 ms; an interruption cancels it but keeps the morale', () => {
  const power = { when: 'time', judge: 'power', skAction: 101 };
  const start = () => {
    const place = arena({ attackers: [{ skills: [power] }] });
    place.controller.skillOnStart();
    // Full morale is set by hand, so the next tick begins the preparation.
    place.atk[0].mp = 1000;
    place.steps(1);
    return place;
  };
  const calm = start();
  // Morale is not spent when the preparation begins, only with the cast itself. This is why an
  // interruption can leave it at 1000. While preparing, the unit must not move.
  expect([calm.atk[0].timeSkillPre, calm.atk[0].mp, calm.atk[0].canMove()]).toEqual([600, 1000, false]);
  calm.steps(30);
  // The value -1 means that no skill is being prepared.
  expect([calm.atk[0].timeSkillPre, calm.atk[0].mp, calm.atk[0].atkTimeCountdown]).toEqual([-1, 0, 1600]);

  const stunned = start();
  stunned.addBuff(stunned.atk[0], 'yun,1');
  expect([stunned.atk[0].timeSkillPre, stunned.atk[0].mp]).toEqual([-1, 1000]);
  stunned.steps(20);
  expect(stunned.atk[0].atkNum).toBe(0);
});

it('raises the events of a power skill for both sides in order', () => {
  const place = arena({ attackers: [{ skills: [{ judge: 'power' }] }, {}] });
  const { atk, def, battle, controller } = place;
  battle.setAtkTarget(atk[0].uni_c, def[0].uni_c);
  // Recording begins just before the cast, so events of the setup are not in the list.
  const events = recordEvents(controller);
  controller.doSkill(atk[0], atk[0].skillList[0]);
  expect(events.filter((event) => event.includes('power'))).toEqual([
    'onpower A1',
    'afterteampower A2',
    'enemyonpower D',
    'teamsufferpower D without D1',
    'afterpower A1',
  ]);
});

it("summons a unit for a limited time, with a share of the caster's attributes, at a free position", () => {
  const { atk, battle, steps, controller } = cast({
    action: 'callHero',
    object: 'self',
    actParam: '1,1,100,5000,5000,5000,1,0',
    lv: 2,
  });
  const [summon] = battle.mainUnits.filter((unit) => unit.isSummon);
  // The caster and the summoned unit are both alive, yet `aliveNum` is 1: a summoned unit does not
  // count among the living units of its side.
  expect([summon.atk, summon.maxhp, summon.side.aliveNum, summon.summonerIndex]).toEqual([562, 5612, 1, atk[0].index]);
  expect([summon.x, summon.y]).toEqual([atk[0].x - 100, atk[0].y + 100]);
  controller.skillOnStart();
  // The two checks enclose the end of the summoned unit's time: it is there after 49 ticks and
  // gone after 51.
  steps(49);
  expect(summon.alive).toBe(true);
  steps(2);
  expect(summon.alive).toBe(false);
});

// The caster starts each case with 2000 of 10000 hit points. Exchanging the shares, 20 and 100
// percent, gives it 10000 and leaves the target 2000. `maxhp_1000_5` adds 10 percent and 5, so the
// maximum becomes 11005, and the current hit points rise by the same 1005 to 3005. Adding 2 casts
// to -1 gives 1, because the marker for unlimited is counted like a number.
it.each<[string, SkillSpec, (units: { atk: BattleUnitData[]; def: BattleUnitData[] }) => unknown, unknown]>([
  [
    '`exchangehprate` exchanges the shares of hit points',
    { action: 'exchangehprate', actParam: '' },
    ({ atk, def }) => [atk[0].hp, def[0].hp],
    [10000, 2000],
  ],
  [
    '`changehp` never kills the target when the flat value is 1',
    { action: 'changehp', actParam: '0,atk,-500000,1' },
    ({ def }) => def[0].hp,
    1,
  ],
  [
    '`changeprop` raises an attribute permanently',
    { object: 'self', action: 'changeprop', actParam: 'maxhp_1000_5' },
    ({ atk }) => [atk[0].maxhp, atk[0].hp],
    [11005, 3005],
  ],
  [
    '`addskillcount` changes unlimited casts (-1) into a limit',
    { object: 'self', action: 'addskillcount', actParam: '9600,2' },
    ({ atk }) => atk[0].getSkillById(9600)!.count,
    1,
  ],
  [
    'an awakened skill is found by the id of its first form',
    { id: 5_009_600, object: 'self', action: 'addskillcount', actParam: '9600,2' },
    ({ atk }) => atk[0].getSkillById(9600)!.count,
    1,
  ],
  [
    '`flashmove` puts the caster beside the target',
    { action: 'flashmove', actParam: '' },
    ({ atk, def }) => [atk[0].x - def[0].x, atk[0].y - def[0].y],
    [56, 0],
  ],
])('%s', (_name, skill, look, result) => {
  // The id 9600 is only a default, which lets a skill refer to itself in `actParam`. The awakened
  // case replaces it with its own id.
  const place = cast({ id: 9600, ...skill }, {}, [], ({ atk }) => {
    atk[0].hpchange(-8000);
  });
  expect(look(place)).toEqual(result);
});

/** A play control that handles only the given events. */
const playControlWith = (handlers: object) =>
  new Proxy(handlers, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) }) as never;

it('shows the shields that a weapon adds at the start, although it deals no damage', () => {
  const JADE_BELL = 5100100;
  const { atk, controller, steps } = arena({
    atkBase: { baseMap: { 4: { idStr: '1', skills: { [JADE_BELL]: 1 } } } },
  });
  const shown: string[] = [];
  const playBuff = ({ index, buff }: BuffPlayData) => void shown.push(`${index} ${buff.key}`);
  // Must be in place before `skillOnStart`, or buffs added at the start could be missed. Calls
  // other than `playBuff` do nothing.
  controller.playControl = playControlWith({ playBuff });
  controller.skillOnStart();
  steps(1);
  expect(atk[0].shieldhp).toBeGreaterThan(0);
  // Compares the whole list, so showing the shield twice would fail as well.
  expect(shown).toEqual([`${atk[0].index} shield_protect`]);
});

it('a cast ends even if skills trigger each other forever', () => {
  // Each reaction is itself an attack and so triggers all four again: 4, then 16, then 64. The
  // cast can only end because something stops the chain and logs an error.
  const reaction = { when: 'onatk', object: 'atktarget', action: 'atk', actParam: '0,1,0,0' };
  let errors = 0;
  const { error } = BattleLog;
  BattleLog.error = () => void errors++;
  cast({ when: 'time' }, {}, [reaction, reaction, reaction, reaction]);
  // Restored before the expectation, so a failure there does not leave the counter in place for
  // later tests.
  BattleLog.error = error;
  expect(errors).toBeGreaterThan(0);
});

it.each([
  ['part of the damage', 400, -600],
  ['all of the damage', 2000, 0],
])('shows the remaining damage when a shield has absorbed %s', (_name, shield, shown) => {
  const place = arena({ attackers: [{ skills: [{}] }] });
  place.addBuff(place.def[0], `shield_protect,9,0,${shield}`);
  const changes: (number | undefined)[] = [];
  const playSkillAfter = (_unit: unknown, _skill: unknown, hit: SkillPlayData) => changes.push(hit.prop?.hp);
  // The hit has no delay and is played during `doSkill`, so the play control has to be set first.
  place.controller.playControl = playControlWith({ playSkillAfter });
  place.battle.setAtkTarget(place.atk[0].uni_c, place.def[0].uni_c);
  place.controller.doSkill(place.atk[0], place.atk[0].skillList[0]);
  // Of 1000 damage, a shield of 400 lets 600 through. A shield of 2000 absorbs all of it, but the
  // hit is still played once, with a change of 0.
  expect(changes).toEqual([shown]);
});
