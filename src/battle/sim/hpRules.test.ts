/*
 * Checks the arithmetic of damage and healing and the order in which the resulting events are
 * raised. The first table calls the pure damage formula directly. The other tests build a small
 * battle with `arena`, change the state of its units and send hit points through its `hit` helper,
 * which returns the change that was applied. State carries over between the calls within a test,
 * so their order matters, while a new arena keeps the cases independent.
 */
import { describe, expect, it } from 'vitest';
import { arena, recordEvents } from '../testing/arena';
import { BattleFormula } from './BattleFormula';

describe('the damage of a hit', () => {
  // The spread is floored to hundredths before it is applied: 0.049 counts as 0.04 and gives 104,
  // while -0.001 becomes -0.01 and gives 99.
  it.each([
    ['rounds the spread down to hundredths', 100, { variance: 0.049 }, 104],
    ['rounds a negative spread down as well', 100, { variance: -0.001 }, 99],
    ['is never below 1', 0, { flat: -50 }, 1],
    ['adds flat damage last', 1000, { flat: 7 }, 1007],
    ['is reduced by `debdmg` to a half at most', 1000, { debdmg: 9000 }, 500],
    ['is reduced by `debdmgb` to a fifth at most', 1000, { debdmgb: 9500 }, 200],
    [
      'is raised by `critdmgup` only if that exceeds `decritdmg`',
      1000,
      { crit: true, critdmg: 1000, critdmgup: 500, decritdmg: 2000 },
      1600,
    ],
    ['grows with the bonus for a higher home level', 1000, { repress: 0.1 }, 1100],
  ])('%s', (_name, base, given: Record<string, number | boolean>, damage) => {
    // A name that the row leaves out counts as 0, so each row shows the effect of just the values
    // it lists.
    const value = (name: string) => Number(given[name] ?? 0);
    expect(
      BattleFormula.finalHurt(
        base,
        value('flat'),
        0,
        0,
        value('debdmg'),
        value('critdmg'),
        value('critdmgup'),
        value('decritdmg'),
        0,
        value('debdmgb'),
        value('repress'),
        Boolean(given.crit),
        value('variance'),
      ),
    ).toBe(damage);
  });
});

describe('a change of hit points', () => {
  // With a rate of 5000, damage of 301 becomes -150.5, and `Math.ceil` moves it towards 0 to -150.
  // Healing of 3 times 1.5 is 4.5, which the same rounding raises to 5.
  it.each([
    ['damage reduced by fatigue is rounded towards 0', { atkBase: { dmgRate: 5000 } }, -1, 0],
    ['fatigue reduces damage', { atkBase: { dmgRate: 5000 } }, -301, -150],
    ['without a damage rate the damage is full', { atkBase: { dmgRate: undefined } }, -100, -100],
    ['halves are rounded up', {}, -2.5, -2],
    ['healing is scaled by the battle type and rounded up', { formation: { limitprop: '1.5' } }, 3, 5],
  ])('%s', (_name, options, amount, applied) => {
    const { def, atk, hit } = arena(options);
    // Starting between 0 and the maximum keeps either limit from cutting the change, so the result
    // shows the rounding alone.
    def[0].hp = 5000;
    // Damage must come from the other side, because fatigue does not scale damage within a side.
    expect(hit(def[0], amount, amount < 0 ? atk[0] : def[0])).toBe(applied);
    expect(def[0].hp).toBe(5000 + applied);
  });

  it('counts in the statistics of the attacker, or of its summoner, as far as it was applied', () => {
    const { def, atk, hit, battle } = arena({ attackers: [{}, {}] });
    atk[1].isSummon = true;
    atk[1].summonerIndex = atk[0].index;
    hit(def[0], -4000, atk[1]);
    hit(def[0], -9000, atk[0]);
    // The second hit finds only 6000 hit points left, so 4000 + 6000 are counted. The summoned
    // unit's damage goes to its summoner, yet it still counts as a separate unit in `hitUnitNum`.
    expect([atk[0].totaldmg, atk[1].totaldmg, def[0].totalSufferHurtNum, def[0].hitUnitNum]).toEqual([
      10000, 0, 10000, 2,
    ]);
    expect(battle.defBaseNow.hpTotal).toBe(0);
  });

  it('has no effect on a protected reborn unit or on special units', () => {
    const { def, hit, battle } = arena({ defBase: { baseMap: { 3: { idStr: '11' } } } });
    def[0].reviveNoHurtTime = 20;
    expect(hit(def[0], -100)).toBe(0);
    expect(hit(battle.defBaseNow.mount!, -100)).toBe(0);
  });
});

it('raises the events of a fatal hit in order', () => {
  const skills = [{ when: 'normal' }];
  const { atk, def, controller, hit } = arena({
    attackers: [{ skills }],
    defenders: [{ army: {} }, {}],
    defBase: { baseMap: { 4: { idStr: '1' } } },
    atkBase: { baseMap: { 4: { idStr: '1' } } },
  });
  const events = recordEvents(controller);
  hit(def[0], -10000, atk[0], atk[0].skillList[0]);
  // The hit leaves exactly 0 hit points, so no event for preventing death appears. The entries
  // ending in `x` are the second notification of the weapons, on which battle results depend.
  expect(events).toEqual([
    'onhurt_normal D1',
    'teamsufferatk D without D1',
    'onhurt D1',
    'teamonhurt D without D1',
    'oneteamherodead D without D1',
    'onteamdead D without D1',
    'onenemydead A',
    'dead_inbuff A',
    'onteamdead D1x',
    'onenemydead A1x',
    'ondie D1',
    'myherodead D1s',
    'onkill A1',
    'teamonkill A without A1',
  ]);
});

describe('skills that prevent death', () => {
  // The action itself changes nothing, as its rate and flat value are 0. That the skill was cast
  // is enough to limit the damage.
  const guard = { when: 'nodie', count: 1, object: 'self', action: 'changehp', actParam: '0,maxhp,0,0' };
  const friend = { ...guard, when: 'teamnodie' };
  it.each([
    ['do not react to damage that leaves exactly 0 hit points', [guard], [], -10000, 0, [1]],
    ['react to one more point of damage', [guard], [friend], -10001, 1, [0, 1]],
    ["an ally's skill reacts if the unit has none itself", [], [friend], -10001, 1, [0]],
    ['without them the unit dies', [], [], -10001, 0, []],
  ])('%s', (_name, ownSkills, allySkills, damage, hp, counts) => {
    const { def, hit } = arena({ defenders: [{ skills: ownSkills }, { skills: allySkills }] });
    hit(def[0], damage);
    expect(def[0].hp).toBe(hp);
    // A count that fell from 1 to 0 marks a skill that was cast. The ally's skill keeps its 1 when
    // the unit's own skill has already reacted.
    expect([...def[0].skillList, ...def[1].skillList].map((skill) => skill.count)).toEqual(counts);
  });
});

it('revives a unit after 3 s, protects it for a while, and does not end the battle meanwhile', () => {
  const { def, hit, addBuff, steps, battle, controller } = arena();
  controller.skillOnStart();
  addBuff(def[0], 'delayrebirth,60,3000');
  hit(def[0], -10000);
  // The dead unit still counts in `aliveNum` while it waits to be revived, which keeps its side in
  // the battle.
  expect([def[0].alive, def[0].reviveState, battle.defBaseNow.aliveNum]).toEqual([false, 1, 1]);
  steps(150);
  expect(def[0].alive).toBe(false);
  steps(2);
  // The hit comes last in the array because elements are evaluated in order. It returns 0 as long
  // as the protection lasts.
  expect([def[0].alive, def[0].hp, def[0].reviveState, hit(def[0], -5)]).toEqual([true, 3000, 2, 0]);
  steps(52);
  expect([def[0].reviveState, hit(def[0], -5)]).toEqual([0, -5]);
});

it('gives the stronger side more damage, but not in battles with `limitif`', () => {
  const factors = (limitif: number) => {
    const { controller, battle } = arena({ attackers: [{}, {}, {}], defenders: [{}], setup: { limitif } });
    controller.skillOnStart();
    return [battle.atkBaseNow.power_correct, battle.defBaseNow.power_correct];
  };
  // The weaker side's power ratio minus 1 is negative and is raised to 0, so its factor stays
  // exactly 1 instead of dropping below it.
  expect(factors(0)).toEqual([1.3, 1]);
  const { controller, battle } = arena({ attackers: [{}], defenders: [{}, {}, {}], setup: { limitif: 1 } });
  controller.skillOnStart();
  expect([battle.atkBaseNow.power_correct, battle.defBaseNow.power_correct]).toEqual([1, 1]);
});
