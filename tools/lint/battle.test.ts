/*
 * Tests the checker of the battle tables in both directions: the real tables must yield no
 * problem, and a single wrong cell must yield the expected message. `changed` builds the tables
 * for the second kind.
 */
import { expect, it } from 'vitest';
import { battleTables } from '../../src/battle/testing/sampleBattle';
import type { BattleTables } from '../../src/battle/sim/types';
import { SkillActionScript } from '../../src/battle/sim/SkillActionScript';
import { ACTION_PARAMETERS } from '../../src/battle/sim/parameters';
import { lintBattle } from './battle';

/** The game's tables with one cell changed. */
function changed(table: string, id: string | number, column: string, value: unknown): BattleTables {
  // Rows are found by strict comparison with their first cell, so `id` needs the type used in the
  // table: a number for skills, a text for buffs. The copy leaves the original rows as they are.
  const { key, data } = battleTables()[table];
  const at = key.indexOf(column);
  return {
    ...battleTables(),
    [table]: {
      key,
      data: data.map((cells) => (cells[0] === id ? cells.map((cell, i) => (i === at ? value : cell)) : cells)),
    },
  };
}

it("finds no problem in the game's own tables", () => {
  expect(lintBattle(battleTables())).toEqual([]);
});

// `lintBattle` skips the parameter check for an action without an entry here, so a missing one
// would go unnoticed.
it('knows the parameters of each action', () => {
  expect(Object.keys(ACTION_PARAMETERS).sort()).toEqual([...SkillActionScript.actions.keys()].sort());
});

// In "atk,8,500" the first two values are the buff and its time; that leaves one where `rate,
// plus` needs two.
it.each([
  ['Skill', 1411001, 'action', 'attack', 'action "attack" is unknown'],
  ['Skill', 1411001, 'judge', 'power|lucky', 'judge "lucky" is unknown'],
  ['Skill', 1411001, 'object', 'everybody', 'object "everybody" is unknown'],
  ['Skill', 1441005, 'postobj', 'oneenemy', 'postobj has no effect with object "trigger"'],
  ['Skill', 1411001, 'nxt', 1411001, 'its chain returns to 1411001'],
  ['Skill', 1411001, 'lvparam', '9:5', 'lvparam "9:5" raises no existing parameter'],
  ['Skill', 1421001, 'actParam', 'wall,8', '"addbuff": there is no buff "wall"'],
  ['Skill', 1421001, 'actParam', 'atk,8,500', '"atk" takes rate, plus, not 1 values'],
  ['Skill', 1421001, 'actParam', 'lijie,8,attack,500,0', '"lijie": there is no attribute "attack"'],
  ['Skill', 1411001, 'fulleff', 61, 'fulleff would appear outside of the battlefield'],
  ['Skill', 1431001, 'cdTime', 0, '"onhurt_normal" needs a cdTime of at least 500, or a count'],
  ['Buff', 'poison', 'timefunc', 'hurts', 'timefunc "hurts" is unknown'],
  ['Buff', 'dmg_job', 'handletime', 'hurt', 'there is no script with this key'],
  ['SkAction', 101, 'dmg_cfg', '300', 'without a colon only the first digit of dmg_cfg counts'],
  ['Formation', 100, 'skip', 100031, 'skip "100031" needs eight digits, the first a 1'],
])('reports a problem when %s %s has in column %s the value %j', (table, id, column, value, problem) => {
  // Other reports may appear as well, since one cell can break several rules.
  expect(lintBattle(changed(table, id, column, value))).toContain(`${table} ${id}: ${problem}`);
});
