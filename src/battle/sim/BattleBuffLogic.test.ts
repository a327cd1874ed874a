import { describe, expect, it } from 'vitest';
import { type Arena, arena, recordEvents } from '../testing/arena';
import { BattleBuffLogic } from './BattleBuffLogic';
import type { BattleUnitData } from './BattleUnitData';
import { SkillPlayData } from './SkillPlayData';

const times = (unit: BattleUnitData, key: string) => unit.getBuffByKey(key)?.map((buff) => buff.time) ?? [];

describe('buffs come', () => {
  it('up to their limit: the oldest goes', () => {
    const { def, addBuff } = arena({ buffs: { poison: { max: 3 }, blood: { max: 0 } } });
    for (const time of [3, 4, 5, 6]) addBuff(def[0], `poison,${time},0,0`);
    for (const time of [3, 4, 5, 6]) addBuff(def[0], `blood,${time},0,0`);
    expect([times(def[0], 'poison'), times(def[0], 'blood')]).toEqual([
      [4, 5, 6],
      [3, 4, 5, 6],
    ]);
  });

  it('in place of another of their group, whatever its key', () => {
    const { def, addBuff } = arena({ buffs: { stance: { func: 1, group: 9 }, nocrit: { func: 1, group: 9 } } });
    addBuff(def[0], 'stance,60');
    addBuff(def[0], 'nocrit,60');
    expect([def[0].isHadBuffByKey('stance'), def[0].isHadBuffByKey('nocrit')]).toEqual([false, true]);
  });

  it('and turn into another once enough stand together', () => {
    const { def, addBuff } = arena();
    for (let i = 0; i < 3; i++) addBuff(def[0], 'preice,9');
    expect([def[0].isHadBuffByKey('preice'), times(def[0], 'ice'), def[0].canMove()]).toEqual([false, [2], false]);
  });

  it('as marks that make their caster strike', () => {
    const { atk, def, addBuff } = arena({
      attackers: [
        { skills: [{ id: 9500, when: 'onfullpower', object: 'trigger', actParam: '0,10000,0,0', judge: 'none' }] },
      ],
    });
    for (let i = 0; i < 3; i++) addBuff(def[0], 'markadd,9,3,9500', atk[0]);
    expect([def[0].isHadBuffByKey('markadd'), def[0].hp]).toEqual([false, 9000]);
  });

  it.each<[string, string[], string, boolean]>([
    ['a frozen unit takes nothing', ['ice,5'], 'atk,5,1000,0', false],
    ['a list of refused kinds', ['nobuf,5,poison|blood'], 'blood,5,0,0', false],
    ['a list that does not name the kind', ['nobuf,5,poison|blood'], 'yun,5', true],
    ['no control at all', ['no_control,5'], 'silence,5', false],
    ['no control, but other harm', ['no_control,5'], 'poison,5,0,0', true],
    ['no shields', ['ban_shield,5'], 'shield_protect,5,1000,0', false],
    ['a ward', ['offsetbuff,1,sleep'], 'sleep,5', false],
    ['a kind of its own behind a hyphen', ['nobuf,5,yun'], 'yun-x,5', false],
  ])('unless refused: %s', (_name, held, coming, accepted) => {
    const { def, addBuff } = arena();
    for (const args of held) addBuff(def[0], args);
    addBuff(def[0], coming);
    expect(def[0].isHadBuffByKey(coming.split(',')[0])).toBe(accepted);
  });

  it('unless composure holds: it is used up control by control', () => {
    const { def, addBuff } = arena();
    addBuff(def[0], 'no_control_num,2');
    const accepted = [1, 2, 3].map(() => addBuff(def[0], 'silence,5') !== undefined);
    expect(accepted).toEqual([false, false, true]);
  });

  it('to bosses only from their own side', () => {
    const { atk, def, addBuff } = arena();
    def[0].profession = 9;
    addBuff(def[0], 'poison,5,0,0', atk[0]);
    addBuff(def[0], 'atk,5,1000,0', def[0]);
    expect([def[0].isHadBuffByKey('poison'), def[0].atk]).toEqual([false, 1100]);
  });
});

it('ticks and ends buffs, and passes over the one behind an ended one', () => {
  const { def, addBuff, controller, battle } = arena({ buffs: { poison: { max: 0 } } });
  addBuff(def[0], 'poison,1,1000,0', def[0]);
  addBuff(def[0], 'poison,1,2000,0', def[0]);
  const tick = () => {
    BattleBuffLogic.refreshBuff(controller, battle, def[0]);
    return [def[0].hp, times(def[0], 'poison').length];
  };
  expect([tick(), tick()]).toEqual([
    [9900, 1],
    [9700, 0],
  ]);
});

it('puts attributes back when a buff ends, hit points too when the maximum falls', () => {
  const { def, addBuff, controller, battle } = arena();
  const buff = addBuff(def[0], 'maxhp,5,1000,0')!;
  expect([def[0].maxhp, def[0].hp, battle.defBaseNow.maxhpTotal]).toEqual([11000, 11000, 11000]);
  BattleBuffLogic.deleteBuff(controller, battle, def[0], buff, [], 1);
  expect([def[0].maxhp, def[0].hp, battle.defBaseNow.maxhpTotal]).toEqual([10000, 10000, 10000]);
});

it('tells everybody concerned when an action takes a buff away', () => {
  const { atk, def, addBuff, controller, battle } = arena({ attackers: [{ skills: [{ when: 'outbuff' }] }] });
  const events = recordEvents(controller);
  addBuff(def[0], 'nocrit,5');
  events.length = 0;
  BattleBuffLogic.actionRemoveBuff(controller, battle, def[0], 0, 'all', 99, atk[0], 5);
  expect(events).toEqual(['selfoutbuff D1', 'atktargetlostbuff A1', 'enemyisremove A1', 'outbuff A1']);
});

describe("a hit passes the target's buffs", () => {
  /** What is left of a blow, and what the shields still hold. */
  function strike(buffs: string[], ...blows: number[]) {
    const arenaOf = arena({ defenders: [{}, {}, {}, {}], attackers: [{}, {}, {}] });
    const { atk, def, addBuff, controller, battle } = arenaOf;
    for (const args of buffs) {
      const [who, list] = args.includes('@') ? args.split('@') : ['0', args];
      addBuff(def[Number(who)], list);
    }
    const skill = { action: 'atk', when: 'time' } as never;
    const left = blows.map((blow) =>
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        atk[0],
        def[0],
        [],
        SkillPlayData.create(atk[0], def[0], skill),
        blow,
      ),
    );
    return { ...arenaOf, left, shield: def[0].shieldhp };
  }

  it.each<[string, string[], number[], number[], number]>([
    ['a shield takes what it can', ['shield_protect,5,500,0'], [-300, -200, -100], [0, 0, -100], 0],
    ['a shield passes on the rest', ['shield_protect,5,500,0'], [-700], [-200], 0],
    [
      'shields work one after another, by their order',
      ['shield_bomb,5,500,0,0', 'shield_protect,5,500,0'],
      [-600],
      [0],
      400,
    ],
    ['counted damage passes whole', ['shield_recover,5,maxhp,500,0'], [-300, -300], [-300, -300], 0],
    ['thick hide does nothing', ['shield_limit,5,2000'], [-3000], [-3000], 0],
    ['a second wind heals, but the blow grows', ['shield_limit_recover,5,2000,500'], [-3000], [-5000], 0],
    ['invulnerable, but the shield has paid', ['no_dmg,1', 'shield_protect,5,500,0'], [-300], [0], 200],
    ['only the first hits are braced', ['record_debdmg,9,2000,2'], [-1000, -1000, -1000], [-800, -800, -1000], 0],
    ['an oath shares the blow', ['share_hp,9', '1@share_hp,9', '2@share_hp,9', '3@share_hp,9'], [-1000], [-250], 0],
  ])('%s', (_name, buffs, blows, left, shield) => {
    const result = strike(buffs, ...blows);
    expect([result.left, result.shield]).toEqual([left, shield]);
  });

  it('a bursting shield hurts all enemies, thorns only the attacker and never too much', () => {
    const burst = strike(['shield_bomb,5,500,0,6000'], -500);
    expect(burst.atk.map((unit) => unit.hp)).toEqual([9900, 9900, 9900]);
    const thorns = strike(['rehurt,5,50000,0'], -1000);
    expect(thorns.atk.map((unit) => unit.hp)).toEqual([8000, 10000, 10000]);
  });

  it('sleep ends', () => {
    expect(strike(['sleep,5'], -1).def[0].isHadBuffByKey('sleep')).toBe(false);
  });

  it('an overflow shield fills with heals and gives its value again and again', () => {
    const { def, addBuff, hit, atk, controller, battle } = arena();
    addBuff(def[0], 'shield_overhp,60,5000,0');
    hit(def[0], 600, def[0]);
    const blow = () =>
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        atk[0],
        def[0],
        [],
        SkillPlayData.create(atk[0], def[0], {} as never),
        -500,
      );
    expect([def[0].shieldhp, blow(), blow(), def[0].shieldhp]).toEqual([300, -200, -200, 300]);
  });

  it('a heal stays at least 1', () => {
    const { def, addBuff, controller, battle } = arena();
    addBuff(def[0], 'dechp_rate,9,90000,0');
    expect(
      BattleBuffLogic.buffDealWhenHpChange(
        controller,
        battle,
        def[0],
        def[0],
        [],
        SkillPlayData.create(def[0], def[0], {} as never),
        5,
      ),
    ).toBe(1);
  });
});

it.each<[string, (holder: BattleUnitData, arenaOf: Arena) => void, number]>([
  ['runs out', (holder, { controller, battle }) => BattleBuffLogic.refreshBuff(controller, battle, holder), 300],
  ['is pushed out by a newer one', (holder, { addBuff }) => addBuff(holder, 'shield_protect,9,200,0'), 500],
  [
    'is taken away by a skill',
    (holder, { controller, battle, atk }) =>
      BattleBuffLogic.actionRemoveBuff(controller, battle, holder, 2, 'shield_protect', 1, atk[0], 5),
    300,
  ],
  ['stays behind with its wave', (holder) => holder.roundEndClean(), 0],
])('a shield that %s is no longer part of the life bar', (_how, lose, left) => {
  const arenaOf = arena({ buffs: { shield_protect: { max: 1 } } });
  const [holder] = arenaOf.def;
  arenaOf.addBuff(holder, 'shield_flashmove,9,300,0');
  arenaOf.addBuff(holder, 'shield_protect,1,500,0');
  expect(holder.shieldhp).toBe(800);
  lose(holder, arenaOf);
  expect(holder.shieldhp).toBe(left);
});

it('keeps those without spirit from gaining morale, and the others not', () => {
  const { def, addBuff, controller } = arena();
  controller.mpchange(100, def[0]);
  addBuff(def[0], 'powerchange,9,5000,0');
  controller.mpchange(100, def[0]);
  expect(def[0].mp).toBe(250);
  expect(def[0].canAddMp()).toBe(true);
  addBuff(def[0], 'nopower,9,100');
  expect(def[0].canAddMp()).toBe(false);
});
