/*
 * Checks that the outcome of a battle follows from its setup, whatever number of figures is shown,
 * whenever it is skipped and whatever the same object held before. Whole battles run through
 * `runBattle` and `playBattle`, whose results are compared. The narrower tests build a small field
 * with `arena`, wound or kill units with `hit`, and then call the controller or `BattleLogic`
 * directly. Their expected numbers rely on units that start with 10000 hit points unless a test
 * sets others.
 */
import { describe, expect, it } from 'vitest';
import { arena } from '../testing/arena';
import { checkRandomBattle } from '../testing/checkBattle';
import { playBattle } from '../testing/playBattle';
import { battleTables, sampleSetup } from '../testing/sampleBattle';
import { BattleLogic } from './BattleLogic';
import { runBattle } from './runBattle';

it('gives valid and repeatable results in random battles, also when they are skipped', () => {
  for (let seed = 1; seed <= 20; seed++) expect(checkRandomBattle(seed)).toBeUndefined();
});

it('has the same result however it is shown: with more figures, with pauses, skipped at any moment', () => {
  const setup = sampleSetup({ seed: 9, type: 203, heroes: 2, waves: 2, special: true });
  const { result, data } = runBattle(setup, battleTables());
  const played = playBattle(setup, battleTables(), { figures: 4 });
  // Equal results prove little if no skill or second wave occurred, so their calls are required
  // here. Their order does not matter.
  expect(played.view.calls).toEqual(expect.arrayContaining(['teamSkill', 'wave', 'end']));
  expect([played.result, played.ended]).toEqual([result, 1]);
  // Skips after 0, 197, 394 and so on; the limit lies 60 frames beyond the `loopcount` of the
  // finished battle.
  for (let skipAfter = 0; skipAfter < data.loopcount + 60; skipAfter += 197) {
    expect(playBattle(setup, battleTables(), { figures: 2, skipAfter }).result, `after ${skipAfter} frames`).toBe(
      result,
    );
  }
});

describe('waves', () => {
  const weak = { props: { hp: 10, maxhp: 10 } };

  it('start with the survivors at their first positions, without buffs, with unchanged hit points and morale', () => {
    const { atk, battle, steps, controller, addBuff, hit } = arena({ attackers: [{}], waves: [[weak], [weak]] });
    controller.skillOnStart();
    steps(30);
    addBuff(atk[0], 'nocrit,60');
    hit(atk[0], -500);
    atk[0].mp = 77;
    // Bringing in a wave must not draw random numbers: all later draws would shift.
    const draws = battle.randkey;
    expect(atk[0].x).not.toBe(atk[0].x_init);
    // 99 exceeds the 10 hit points of the first wave, so the next step finds the defender beaten
    // and places the second.
    hit(battle.defArr[0], -99);
    steps(1);
    expect([atk[0].x, atk[0].hp, atk[0].mp, atk[0].isHadBuffByKey('nocrit')]).toEqual([atk[0].x_init, 9500, 77, false]);
    // `unitcount` runs on across waves: the first two units have the numbers 0 and 1, so the new
    // defender gets 2.
    expect([battle.defArr[0].uni_c, battle.defBaseNow.baseIndex, battle.randkey, battle.addIsAtk]).toEqual([
      2,
      1,
      draws,
      false,
    ]);
  });

  it('end in a defeat when the time is over, within one call of `jumpBattleToEnd`', () => {
    // The units cannot reach each other within 2 seconds.
    const { controller, battle, hit } = arena({ waves: [[weak], [{}]], type: 103, formation: { totaltime: 2 } });
    controller.skillOnStart();
    // With the first wave already dead, the single call must bring in the second and continue
    // until time runs out.
    hit(battle.defArr[0], -99);
    expect(controller.jumpBattleToEnd().slice(0, 4)).toBe('0|2|');
    expect(battle.state).toBe(-1);
  });
});

// Each row gives the options, the number of attackers killed and the expected star.
it.each<[string, Parameters<typeof arena>[0], number, number]>([
  ['no hero lost', { attackers: [{}, {}, {}] }, 0, 3],
  ['one lost', { attackers: [{}, {}, {}] }, 1, 2],
  ['two lost', { attackers: [{}, {}, {}] }, 2, 1],
  ['all lost', { attackers: [{}] }, 1, 0],
  ['all lost, where defeat does not count', { attackers: [{}], formation: { win: 1 } }, 1, 3],
  ['all lost in a conquest of several waves', { attackers: [{}], waves: [[{}], [{}]] }, 1, 3],
  ['the server says 1', { attackers: [{}, {}], setup: { battleStr: '1|' } }, 0, 1],
])('rates a battle: %s', (_name, options, lost, star) => {
  const { atk, def, battle, hit, controller } = arena(options);
  controller.skillOnStart();
  for (const unit of atk.slice(0, lost)) hit(unit, -20000);
  // Defenders die only if an attacker survives; otherwise both sides would be beaten.
  if (lost < atk.length) for (const unit of def) hit(unit, -20000);
  BattleLogic.battleEnd(battle);
  expect(battle.star).toBe(star);
});

describe('the result text', () => {
  it('contains every place and sets another battle to the same result', () => {
    const options = { attackers: [{ army: {} }, { pos: 6 }], atkBase: { baseMap: { 3: { idStr: '11' } } } };
    const { atk, def, battle, hit } = arena(options);
    // The text has whole numbers: 10000 - 2500.4 = 7499.6 is written as 7500, and the damage as
    // 2500.
    hit(def[0], -2500.4, atk[0]);
    hit(atk[1], -10000);
    atk[0].mp = 12;
    battle.star = 2;
    battle.time -= 1500;
    const text = BattleLogic.getResultValidStr(battle);
    // An empty place is written as 14 times -1, so that the six places of a side keep their
    // positions.
    const none = Array(14).fill(-1).join();
    expect(text).toBe(
      [
        2,
        1,
        `1,10000,12,2,10000,0,2500,0,0,0,0,0,10000,10000;${none};${none};${none};${none};3,0,0,-1,-1,-1,0,0,10000,-1,-1,-1,10000,-1`,
        `4,7500,0,-1,-1,-1,10000,0,2500,-1,-1,-1,10000,-1;${none};${none};${none};${none};${none}`,
        '11,0,0,0,0',
        '0,0,0,0,0',
        '0,0,0',
        '0,0,0',
        0,
        '0,0,0',
        '0,0,0',
      ].join('|'),
    );

    const other = arena(options).battle;
    BattleLogic.decodeResultStr(other, text);
    expect(BattleLogic.getResultValidStr(other)).toBe(text);
  });

  it('distinguishes units that have the uid 0', () => {
    const options = { defenders: [{}, {}, {}] };
    const ownerless = (battle: ReturnType<typeof arena>['battle']) =>
      battle.defArr.forEach((unit) => {
        // With equal uids, only the place can tell which defender lost the 4000 hit points.
        unit.heroUid = '0';
      });
    const { battle, def, hit } = arena(options);
    ownerless(battle);
    hit(def[1], -4000);
    const other = arena(options);
    ownerless(other.battle);
    BattleLogic.decodeResultStr(other.battle, BattleLogic.getResultValidStr(battle));
    expect(other.def.map((unit) => unit.hp)).toEqual([10000, 6000, 10000]);
  });
});

it('does not keep values of an earlier battle when table rows are missing', () => {
  const { battle, setup } = arena({ type: 301, rands: [1, 2, 3] });
  expect([battle.hpAddCoef, battle.speedup, battle.loopmax]).toEqual([1, 1, 6000]);
  // Type 4711 must give the defaults, not the 6000 loops of type 301. Numbering restarts too, so
  // `unitcount` is 2, not 4.
  battle.data = { ...setup, type: 4711, rands: [7] };
  expect([battle.speedup, battle.loopmax, battle.getRamdon(), battle.getRamdon(), battle.unitcount]).toEqual([
    1, 0, 7, 7, 2,
  ]);
});
