import { openBattle } from '../sim/runBattle';
import { TemplateReaderServer } from '../sim/TemplateReaderServer';
import { BattleLogic } from '../sim/BattleLogic';
import { BattleState } from '../sim/states';
import type { BattleSetup, BattleTables } from '../sim/types';
import { fingerprint } from './fingerprint';
import { battleTables, sampleSetup } from './sampleBattle';

const STEPS_BETWEEN_PRINTS = 100;

interface RecordedBattle {
  name: string;
  setup: BattleSetup;
  result: string;
  /** The battle's `fingerprint` after every 100 steps, one line each. */
  prints: string[];
}

/** Recorded battles with the table rows that they use, so that changes of the game's tables do not affect them. */
export interface Recording {
  tables: BattleTables;
  battles: RecordedBattle[];
}

/** Runs a battle step by step. Returns its result and, for every 100 steps, a hash of its state. */
export function trace(
  setup: BattleSetup,
  tables: BattleTables,
): { result: string; prints: string[]; units: string[][] } {
  const controller = openBattle(setup, tables, { isServer: true });
  const { battleData } = controller;
  const prints: string[] = [];
  const units: string[][] = [];
  controller.skillOnStart();
  for (let step = 0; battleData.state !== BattleState.ENDED; step++) {
    if (step % STEPS_BETWEEN_PRINTS === 0) {
      prints.push(
        fingerprint(battleData)
          .map((print) => print.toString(36))
          .join(' '),
      );
      units.push([
        'clock and chance',
        ...battleData.mainUnits.map(
          (unit) => `${unit.name}, ${unit.isAtt ? 'attacker' : 'defender'} at place ${unit.place + 1}`,
        ),
      ]);
    }
    controller.frameLoop();
  }
  return { result: BattleLogic.getResultValidStr(battleData), prints, units };
}

/** Describes the first step and unit in which a battle differs from its recording. */
export function firstDifference(recorded: RecordedBattle, tables: BattleTables): string | undefined {
  const { result, prints, units } = trace(recorded.setup, tables);
  for (let i = 0; i < Math.max(prints.length, recorded.prints.length); i++) {
    if (prints[i] === recorded.prints[i]) continue;
    if (prints[i] === undefined || recorded.prints[i] === undefined)
      return `${recorded.name}: ends ${prints[i] === undefined ? 'earlier' : 'later'}, near step ${i * STEPS_BETWEEN_PRINTS}`;
    const now = prints[i].split(' ');
    const then = recorded.prints[i].split(' ');
    // The first hash (time and random numbers) nearly always differs too: report the first different unit.
    const unit = now.findIndex((print, at) => at > 0 && print !== then[at]);
    return `${recorded.name}: first seen after ${i * STEPS_BETWEEN_PRINTS} steps, ${units[i][Math.max(0, unit)]}`;
  }
  return result === recorded.result
    ? undefined
    : `${recorded.name}: the result reads\n${result}\nand not\n${recorded.result}`;
}

export function record(): Recording {
  const chosen: [name: string, setup: BattleSetup][] = [
    ['a duel of two', sampleSetup({ seed: 3, heroes: 2, troops: false })],
    ['a usual battle', sampleSetup({ seed: 21, special: true })],
    ['three waves', sampleSetup({ seed: 42, heroes: 4, waves: 3, special: true, type: 103 })],
  ];
  const used = new Map<string, Set<string>>();
  const { getTemplateById } = TemplateReaderServer;
  TemplateReaderServer.getTemplateById = (table, key) => {
    const keys = used.get(table) ?? new Set();
    used.set(table, keys.add(String(key)));
    return getTemplateById(table, key);
  };
  const battles = chosen.map(([name, setup]) => ({ name, setup, ...pick(trace(setup, battleTables())) }));
  TemplateReaderServer.getTemplateById = getTemplateById;

  const tables: BattleTables = {};
  for (const [name, { key, data }] of Object.entries(battleTables())) {
    const wholeTable = name === 'BaseData' || name === 'Buff';
    tables[name] = { key, data: data.filter((cells) => wholeTable || used.get(name)?.has(String(cells[0]))) };
  }
  return { tables, battles };
}

const pick = ({ result, prints }: { result: string; prints: string[] }) => ({ result, prints });
