/*
 * Checks the rules of buffs by putting units into a small battle, giving them buffs, and comparing
 * what the units hold or have lost afterwards. Each case builds its own arena, so no state passes
 * from one case to another, but within a case the order of the calls decides the result. A buff is
 * written as "key,time,parameters", the order in which `initData` reads its `args`. Amounts passed
 * to `buffDealWhenHpChange` are negative for damage and positive for healing, and its result is
 * what the target's buffs leave of them.
 */
import { describe, expect, it } from 'vitest';
import { type Arena, arena, recordEvents } from '../testing/arena';
import { BattleBuffLogic } from './BattleBuffLogic';
import type { BattleUnitData } from './BattleUnitData';
import { SkillPlayData } from './SkillPlayData';
import { partOf } from '../../core/testing/partOf';

/**
 * A unit without such a buff gives an empty list, so a removed stack can be compared like any
 * other.
 */
const times = (unit: BattleUnitData, key: string) => unit.getBuffByKey(key)?.map((buff) => buff.time) ?? [];

describe('adding a buff', () => {
  it('removes the oldest buff of its kind when the limit is reached', () => {
    const { def, addBuff } = arena({ buffs: { poison: { max: 3 }, blood: { max: 0 } } });
    // The times differ so that each buff can be recognised: the fourth poison pushes out the one
    // with time 3, which leaves 4, 5 and 6. A `max` of 0 sets no limit, so all four blood buffs
    // stay.
    for (const time of [3, 4, 5, 6]) addBuff(def[0], `poison,${time},0,0`);
    for (const time of [3, 4, 5, 6]) addBuff(def[0], `blood,${time},0,0`);
    expect([times(def[0], 'poison'), times(def[0], 'blood')]).toEqual([
      [4, 5, 6],
      [3, 4, 5, 6],
    ]);
  });

  it('replaces the buff of the same group, even one with another key', () => {
    const { def, addBuff } = arena({ buffs: { stance: { func: 1, group: 9 }, nocrit: { func: 1, group: 9 } } });
    addBuff(def[0], 'stance,60');
    addBuff(def[0], 'nocrit,60');
    expect([def[0].isHadBuffByKey('stance'), def[0].isHadBuffByKey('nocrit')]).toEqual([false, true]);
  });

  it('replaces a stack that is large enough by another buff', () => {
    const { def, addBuff } = arena();
    // The third `preice` uses up the whole stack. The `ice` that takes its place has its own time
    // of 2, not the 9 of the stack, and stops the holder from moving.
    for (let i = 0; i < 3; i++) addBuff(def[0], 'preice,9');
    expect([def[0].isHadBuffByKey('preice'), times(def[0], 'ice'), def[0].canMove()]).toEqual([false, [2], false]);
  });

  it("casts the caster's skill when the target has enough marks", () => {
    const { atk, def, addBuff } = arena({
      attackers: [
        { skills: [{ id: 9500, when: 'onfullpower', object: 'trigger', actParam: '0,10000,0,0', judge: 'none' }] },
      ],
    });
    // The parameters after the time are the number of marks needed and the id of the skill to
    // cast. The attacker must be passed as the caster, since skill 9500 belongs to it.
    for (let i = 0; i < 3; i++) addBuff(def[0], 'markadd,9,3,9500', atk[0]);
    expect([def[0].isHadBuffByKey('markadd'), def[0].hp]).toEqual([false, 9000]);
  });

  it.each<[string, string[], string, boolean]>([
    ['a frozen unit gets no buffs', ['ice,5'], 'atk,5,1000,0', false],
    ['`nobuf` refuses a key in its list', ['nobuf,5,poison|blood'], 'blood,5,0,0', false],
    ['`nobuf` accepts a key that is not in its list', ['nobuf,5,poison|blood'], 'yun,5', true],
    ['`no_control` refuses control buffs', ['no_control,5'], 'silence,5', false],
    ['`no_control` accepts other harmful buffs', ['no_control,5'], 'poison,5,0,0', true],
    ['`ban_shield` refuses shields', ['ban_shield,5'], 'shield_protect,5,1000,0', false],
    ['`offsetbuff` refuses the key that it names', ['offsetbuff,1,sleep'], 'sleep,5', false],
    ['a key with a suffix is refused like the key itself', ['nobuf,5,yun'], 'yun-x,5', false],
  ])('is refused or accepted: %s', (_name, existing, added, accepted) => {
    const { def, addBuff } = arena();
    for (const args of existing) addBuff(def[0], args);
    addBuff(def[0], added);
    expect(def[0].isHadBuffByKey(added.split(',')[0])).toBe(accepted);
  });

  it('is refused by `no_control_num` as many times as it has uses', () => {
    const { def, addBuff } = arena();
    addBuff(def[0], 'no_control_num,2');
    // `addBuff` returns undefined for a refused buff. Each refusal takes one of the two uses, so
    // the third `silence` gets through.
    const accepted = [1, 2, 3].map(() => addBuff(def[0], 'silence,5') !== undefined);
    expect(accepted).toEqual([false, false, true]);
  });

  it('works on bosses only from their own side', () => {
    const { atk, def, addBuff } = arena();
    // 9 is `PRO_BOSS`. It must be set before the buffs are added, because the refusal depends on
    // it.
    def[0].profession = 9;
    addBuff(def[0], 'poison,5,0,0', atk[0]);
    addBuff(def[0], 'atk,5,1000,0', def[0]);
    expect([def[0].isHadBuffByKey('poison'), def[0].atk]).toEqual([false, 1100]);
  });
});

it('ticks and ends buffs; the buff after an ended one misses the tick', () => {
  const { def, addBuff, controller, battle } = arena({ buffs: { poison: { max: 0 } } });
  addBuff(def[0], 'poison,1,1000,0', def[0]);
  addBuff(def[0], 'poison,1,2000,0', def[0]);
  const tick = () => {
    BattleBuffLogic.refreshBuff(controller, battle, def[0]);
    return [def[0].hp, times(def[0], 'poison').length];
  };
  // The first poison costs 100 and ends in the first tick, and the second, which follows it, is
  // left out of that pass. It costs its 200 only in the next tick: 10000, 9900, 9700.
  expect([tick(), tick()]).toEqual([
    [9900, 1],
    [9700, 0],
  ]);
});

it('restores attributes when a buff ends, and lowers hit points to the restored maximum', () => {
  const { def, addBuff, controller, battle } = arena();
  const buff = addBuff(def[0], 'maxhp,5,1000,0')!;
  expect([def[0].maxhp, def[0].hp, battle.defBaseNow.maxhpTotal]).toEqual([11000, 11000, 11000]);
  // The hit points had risen to 11000 together with the maximum. Without lowering them here, the
  // unit would keep more than its restored maximum of 10000.
  BattleBuffLogic.deleteBuff(controller, battle, def[0], buff, [], 1);
  expect([def[0].maxhp, def[0].hp, battle.defBaseNow.maxhpTotal]).toEqual([10000, 10000, 10000]);
});

it('raises the events of holder, remover and enemies when an action removes a buff', () => {
  const { atk, def, addBuff, controller, battle } = arena({ attackers: [{ skills: [{ when: 'outbuff' }] }] });
  const events = recordEvents(controller);
  addBuff(def[0], 'nocrit,5');
  // Emptying the same array, instead of assigning a new one, keeps the recorder writing to it and
  // drops what adding the buff has raised.
  events.length = 0;
  BattleBuffLogic.actionRemoveBuff(controller, battle, def[0], 0, 'all', 99, atk[0], 5);
  expect(events).toEqual(['selfoutbuff D1', 'atktargetlostbuff A1', 'enemyisremove A1', 'outbuff A1']);
});

describe("the target's buffs change a hit", () => {
  /** Returns the remaining damage of each hit and the remaining value of the shields. */
  function strike(buffs: string[], ...hits: number[]) {
    // Four defenders are needed for `share_hp`, and three attackers show whether an effect reaches
    // all enemies or only the one who strikes.
    const arenaOf = arena({ defenders: [{}, {}, {}, {}], attackers: [{}, {}, {}] });
    const { atk, def, addBuff, controller, battle } = arenaOf;
    for (const args of buffs) {
      // "1@share_hp,9" gives the buff to the second defender; without "@" it goes to the first,
      // who is the target of the hits.
      const [who, list] = args.includes('@') ? args.split('@') : ['0', args];
      addBuff(def[Number(who)], list);
    }
    const skill = { action: 'atk', when: 'time' } as never;
    // The hits strike the same target one after another, so a shield of 500 has 200 left after a
    // hit of 300, nothing after the next 200, and lets a third hit of 100 through.
    const damages = hits.map((damage) =>
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        atk[0],
        def[0],
        [],
        SkillPlayData.create(atk[0], def[0], skill),
        damage,
      ),
    );
    return { ...arenaOf, damages, shield: def[0].shieldhp };
  }

  // The columns are the buffs, the hits, the damage left of each hit and the value left in
  // `shieldhp`. For example, 2000 per 10000 takes 200 off a hit of 1000, and four holders of
  // `share_hp` leave the target 250 of 1000.
  it.each<[string, string[], number[], number[], number]>([
    ['a shield absorbs damage until it is used up', ['shield_protect,5,500,0'], [-300, -200, -100], [0, 0, -100], 0],
    ['damage above the value of a shield remains', ['shield_protect,5,500,0'], [-700], [-200], 0],
    [
      'shields absorb damage one after another, by their order',
      ['shield_bomb,5,500,0,0', 'shield_protect,5,500,0'],
      [-600],
      [0],
      400,
    ],
    ['`shield_recover` absorbs no damage', ['shield_recover,5,maxhp,500,0'], [-300, -300], [-300, -300], 0],
    ['`shield_limit` absorbs no damage', ['shield_limit,5,2000'], [-3000], [-3000], 0],
    [
      '`shield_limit_recover` increases the damage of a heavy hit',
      ['shield_limit_recover,5,2000,500'],
      [-3000],
      [-5000],
      0,
    ],
    [
      '`no_dmg` prevents all damage, but the shield is reduced first',
      ['no_dmg,1', 'shield_protect,5,500,0'],
      [-300],
      [0],
      200,
    ],
    [
      '`record_debdmg` reduces only the first hits',
      ['record_debdmg,9,2000,2'],
      [-1000, -1000, -1000],
      [-800, -800, -1000],
      0,
    ],
    [
      '`share_hp` divides the damage among the units that have it',
      ['share_hp,9', '1@share_hp,9', '2@share_hp,9', '3@share_hp,9'],
      [-1000],
      [-250],
      0,
    ],
  ])('%s', (_name, buffs, hits, damages, shield) => {
    const result = strike(buffs, ...hits);
    expect([result.damages, result.shield]).toEqual([damages, shield]);
  });

  it('`shield_bomb` damages all enemies, `rehurt` only the attacker and up to a limit', () => {
    const bomb = strike(['shield_bomb,5,500,0,6000'], -500);
    expect(bomb.atk.map((unit) => unit.hp)).toEqual([9900, 9900, 9900]);
    // At 50000 per 10000, a hit of 1000 would return 5000, but the limit stops it at 2000.
    const rehurt = strike(['rehurt,5,50000,0'], -1000);
    expect(rehurt.atk.map((unit) => unit.hp)).toEqual([8000, 10000, 10000]);
  });

  it('a hit ends sleep', () => {
    expect(strike(['sleep,5'], -1).def[0].isHadBuffByKey('sleep')).toBe(false);
  });

  it('`shield_overhp` is filled by surplus healing and absorbs its full value from every hit', () => {
    const { def, addBuff, hit, atk, controller, battle } = arena();
    addBuff(def[0], 'shield_overhp,60,5000,0');
    // The unit has full hit points, so the whole heal of 600 is surplus, and 5000 per 10000 of it
    // fills the shield with 300.
    hit(def[0], 600, def[0]);
    const strikeAgain = () =>
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        atk[0],
        def[0],
        [],
        SkillPlayData.create(atk[0], def[0], partOf({})),
        -500,
      );
    // The elements are evaluated from left to right, so the shield is read before and after both
    // strikes. Each 500 loses 300 and leaves 200, while the shield keeps its value.
    expect([def[0].shieldhp, strikeAgain(), strikeAgain(), def[0].shieldhp]).toEqual([300, -200, -200, 300]);
  });

  it('a reduced heal still restores at least 1 hit point', () => {
    const { def, addBuff, controller, battle } = arena();
    // 90000 per 10000 is more than the whole heal, so without the lower bound the heal would turn
    // into damage.
    addBuff(def[0], 'dechp_rate,9,90000,0');
    expect(
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        def[0],
        def[0],
        [],
        SkillPlayData.create(def[0], def[0], partOf({})),
        5,
      ),
    ).toBe(1);
  });
});

it.each<[string, (holder: BattleUnitData, arenaOf: Arena) => void, number]>([
  ['ends by time', (holder, { controller, battle }) => BattleBuffLogic.refreshBuff(controller, battle, holder), 300],
  ['is replaced by a newer one', (holder, { addBuff }) => addBuff(holder, 'shield_protect,9,200,0'), 500],
  [
    'is removed by a skill',
    (holder, { controller, battle, atk }) =>
      BattleBuffLogic.actionRemoveBuff(controller, battle, holder, 2, 'shield_protect', 1, atk[0], 5),
    300,
  ],
  ['is removed at the end of its wave', (holder) => holder.roundEndClean(), 0],
])('a shield that %s no longer counts in `shieldhp`', (_how, removeShield, remaining) => {
  const arenaOf = arena({ buffs: { shield_protect: { max: 1 } } });
  const [holder] = arenaOf.def;
  arenaOf.addBuff(holder, 'shield_flashmove,9,300,0');
  // Time 1 lets a single refresh end this shield but not the other one, and `max` 1 makes a newer
  // one replace it: 300 + 200 = 500.
  arenaOf.addBuff(holder, 'shield_protect,1,500,0');
  expect(holder.shieldhp).toBe(800);
  removeShield(holder, arenaOf);
  expect(holder.shieldhp).toBe(remaining);
});

it('`powerchange` raises the gain of morale, `nopower` stops it', () => {
  const { def, addBuff, controller } = arena();
  controller.mpchange(100, def[0]);
  addBuff(def[0], 'powerchange,9,5000,0');
  controller.mpchange(100, def[0]);
  // The first gain is 100 without a buff, the second 150 with 5000 per 10000 more.
  expect(def[0].mp).toBe(250);
  expect(def[0].canAddMp()).toBe(true);
  addBuff(def[0], 'nopower,9,100');
  expect(def[0].canAddMp()).toBe(false);
});
