/*
 * Opens a small battle with chosen units and tables, which a test then steps through and inspects.
 * `arena` puts the test's buff, formation and skill rows into a copy of the sample tables, builds
 * a setup from the fighters and opens the controller with both. The order matters, because placing
 * the fighters is what adds their skill rows. `recordEvents` wraps two methods of a controller, so
 * it sees only what happens after it is called.
 */
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleBuffLogic } from '../sim/BattleBuffLogic';
import type { BattleData } from '../sim/BattleData';
import type { BattleProcessControler } from '../sim/BattleProcessControler';
import type { BattleSkillData } from '../sim/BattleSkillData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { openBattle } from '../sim/runBattle';
import type {
  BattleOptions,
  BattleSetup,
  BattleTables,
  CampaignBatBaseInfo,
  CampaignHeroAndArmyInfo,
  Row,
} from '../sim/types';
import { battleTables } from './sampleBattle';

/** Columns of a skill row that a test sets; the others have default values. */
export type SkillSpec = Partial<Record<string, string | number>>;

export interface Fighter {
  /** Template id: 1001 is a close-combat hero, 1003 an archer. */
  hero?: number;
  /**
   * Counted from 1. Without it, the index in the fighter's own list decides, so each wave starts
   * at 1 again.
   */
  pos?: number;
  /**
   * Replaces single values of `PROPS`; changing `maxhp` leaves `hp` at 10000.
   */
  props?: Record<string, number>;
  skills?: SkillSpec[];
  /** The hero's soldiers. */
  army?: { props?: Record<string, number>; skills?: SkillSpec[] };
  lv?: number;
}

export interface ArenaOptions extends BattleOptions {
  attackers?: Fighter[];
  /** The defenders. `waves` replaces them by several waves. */
  defenders?: Fighter[];
  waves?: Fighter[][];
  rands?: number[];
  type?: number;
  atkBase?: Partial<CampaignBatBaseInfo>;
  defBase?: Partial<CampaignBatBaseInfo>;
  /**
   * Replaces whole top-level fields of the finished setup, so a new `defInfos` also needs a
   * matching `groupInfo`.
   */
  setup?: Partial<BattleSetup>;
  /** Changed columns of rows in the buff table, by the buff's key. */
  buffs?: Record<string, Row>;
  formation?: Row;
}

export interface Arena {
  battle: BattleData;
  controller: BattleProcessControler;
  /** The heroes of both sides, in the order of their places. */
  atk: BattleUnitData[];
  def: BattleUnitData[];
  setup: BattleSetup;
  tables: BattleTables;
  addBuff(target: BattleUnitData, args: string, organizer?: BattleUnitData): BattleBuffData | undefined;
  hit(target: BattleUnitData, amount: number, organizer?: BattleUnitData, skill?: BattleSkillData): number;
  steps(count: number): void;
}

const PROPS = { atk: 1000, def: 0, maxhp: 10000, hp: 10000, spd: 100, atkspd: 1000 };
const SKILL = {
  id: 0,
  name: 'test',
  scene: '1',
  when: 'time',
  count: -1,
  cdTime: 0,
  object: 'atktarget',
  action: 'atk',
  actParam: '0,10000,0,0',
  nxt: 0,
  skAction: 0,
};

/**
 * Returns tables in which one row has changed columns and leaves the given ones untouched, because
 * `battleTables` hands the same object to every caller. With the columns id and a, the row 5, 1
 * and the change b = 2 give the row 5, 1, 2. An unknown id starts a new row with blank cells.
 */
function withRow(tables: BattleTables, table: string, id: string | number, columns: Row): BattleTables {
  const { key, data } = tables[table];
  const allKeys = [...key, ...Object.keys(columns).filter((column) => !key.includes(column))];
  const old = data.find((cells) => String(cells[0]) === String(id)) ?? [id];
  const row = allKeys.map((column, i) => columns[column] ?? old[i] ?? '');
  return {
    ...tables,
    [table]: { key: allKeys, data: [...data.filter((cells) => String(cells[0]) !== String(id)), row] },
  };
}

/** Creates a small battle whose units only have the skills that the test gives them. */
export function arena(options: ArenaOptions = {}): Arena {
  let tables = battleTables();
  let nextSkill = 9000;
  // Adds a table row for each skill and returns the unit's map from skill ids to levels. Two
  // skills without ids become 9000 and 9001; the counter runs on across all fighters, so that
  // their rows do not replace each other.
  const skillMap = (specs: SkillSpec[] = []): Record<string, number> => {
    const map: Record<string, number> = {};
    for (const spec of specs) {
      const id = Number(spec.id ?? nextSkill++);
      tables = withRow(tables, 'Skill', id, { ...SKILL, ...spec, id });
      // A `chain` skill exists in the tables, but the unit does not own it.
      if (spec.when !== 'chain') map[id] = Number(spec.lv ?? 1);
    }
    return map;
  };
  for (const [key, columns] of Object.entries(options.buffs ?? {})) tables = withRow(tables, 'Buff', key, columns);
  if (options.formation) tables = withRow(tables, 'Formation', options.type ?? 100, options.formation);

  let uid = 1;
  const place = (fighter: Fighter, i: number): CampaignHeroAndArmyInfo => ({
    pos: fighter.pos ?? i + 1,
    heroInfo: {
      heroUid: String(uid++),
      defId: fighter.hero ?? 1001,
      lv: fighter.lv ?? 1,
      power: 100,
      skill: skillMap(fighter.skills),
      props: { ...PROPS, ...fighter.props },
    },
    ...(fighter.army
      ? {
          armyInfo: {
            heroUid: String(uid++),
            defId: 101,
            lv: 1,
            power: 100,
            skill: skillMap(fighter.army.skills),
            props: { ...PROPS, ...fighter.army.props },
          },
        }
      : {}),
  });
  const atkInfos = (options.attackers ?? [{}]).map(place);
  // Two waves of 2 and 3 fighters become five `defInfos` in a row, which `defGroupNum` [2, 3]
  // divides again.
  const waves = (options.waves ?? [options.defenders ?? [{}]]).map((wave) => wave.map(place));
  const setup: BattleSetup = {
    type: options.type ?? 100,
    instId: 1,
    mapId: 1,
    rands: options.rands ?? [5000],
    atkInfos,
    defInfos: waves.flat(),
    atkBaseArr: [{ dmgRate: 10000, playerUid: '7', isPlayer: 1, ...options.atkBase }],
    defBaseArr: waves.map(() => ({ dmgRate: 10000, ...options.defBase })),
    groupInfo: { atkGroupNum: [atkInfos.length], defGroupNum: waves.map((wave) => wave.length) },
    ...options.setup,
  };
  // `tables` is complete only now. The options come last, so a test can turn `isServer` off.
  const controller = openBattle(setup, tables, { isServer: true, ...options });
  const battle = controller.battleData;
  const heroes = (units: BattleUnitData[]) => units.filter((unit) => unit.type === 1);
  return {
    battle,
    controller,
    setup,
    tables,
    atk: heroes(battle.attArr),
    def: heroes(battle.defArr),
    // Returns the last buff with the key in the first argument, or undefined if the unit has none.
    addBuff(target, args, organizer = target) {
      const list = args.split(',');
      BattleBuffLogic.addBuff(controller, battle, undefined, organizer, target, 0, list);
      return target.getBuffByKey(list[0])?.at(-1);
    },
    // Without an organizer, the first hero of the other side counts as the one who strikes.
    hit: (target, amount, organizer = heroes(target.isAtt ? battle.defArr : battle.attArr)[0], skill) =>
      controller.hpchange(battle, target, organizer, skill, amount),
    steps(count) {
      for (let i = 0; i < count; i++) controller.frameLoop();
    },
  };
}

/** Records the events that the rules raise, in order, each with its unit or side. */
export function recordEvents(controller: BattleProcessControler): string[] {
  const events: string[] = [];
  // Taken out before they are replaced; `call` then gives them their controller back.
  const { skillTrigger, skillTriggerMore } = controller;
  const name = (unit: BattleUnitData) =>
    `${unit.isAtt ? 'A' : 'D'}${unit.place + 1}${unit.type === 1 ? '' : unit.type === 2 ? 's' : 'x'}`;
  // Above 0 while a trigger for a whole side runs. Calls for single units within it are left out,
  // since the side's event stands for them.
  let inside = 0;
  controller.skillTrigger = (unit, when, ...rest) => {
    if (unit && inside === 0) events.push(`${when} ${name(unit)}`);
    return skillTrigger.call(controller, unit, when, ...rest);
  };
  controller.skillTriggerMore = (isAtt, when, excluded, ...rest) => {
    events.push(`${when} ${isAtt ? 'A' : 'D'}${excluded ? ` without ${name(excluded)}` : ''}`);
    inside += 1;
    const fired = skillTriggerMore.call(controller, isAtt, when, excluded, ...rest);
    inside -= 1;
    return fired;
  };
  return events;
}
