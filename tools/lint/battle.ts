import { BattleBuffConfig } from '../../src/battle/sim/BattleBuffConfig';
import { BattleSkillConfig } from '../../src/battle/sim/BattleSkillConfig';
import { BuffActionScript } from '../../src/battle/sim/BuffActionScript';
import { BattleUnitData } from '../../src/battle/sim/BattleUnitData';
import { OPERATORS } from '../../src/battle/sim/openRules/formulas';
import { SkillJudgeScript } from '../../src/battle/sim/openRules/judges';
import { ACTION_PARAMETERS, BUFF_PARAMETERS } from '../../src/battle/sim/parameters';
import { PreActionScript } from '../../src/battle/sim/PreActionScript';
import { SkillActionScript } from '../../src/battle/sim/SkillActionScript';
import { SkillTargetScript } from '../../src/battle/sim/SkillTargetScript';
import type { BattleTables, Row } from '../../src/battle/sim/types';

const EVENTS = new Set(
  Object.entries(BattleSkillConfig)
    .filter(([name]) => name.startsWith('WHEN_'))
    .map(([, value]) => value as string),
);
/** Value of the column `when` for skills that run only after another skill, which names them in `nxt`. */
const ONLY_AFTER_ANOTHER = 'chain';
const BUFF_KEYS = new Set([
  ...BattleBuffConfig.AddHpBuffArr,
  ...Object.entries(BattleBuffConfig)
    .filter(([name, value]) => name.startsWith('BUFF_') && typeof value === 'string')
    .map(([, value]) => value as string),
]);
/**
 * Events that start a skill and that its effect can raise again. Two such skills without a pause or a limit would start
 * each other forever.
 */
const REPEATABLE_EVENTS = new Set([
  'onhurt',
  'onhurt_sk',
  'onhurt_normal',
  'teamonhurt',
  'teamsufferpower',
  'teamsufferatk',
  'onrecove',
  'onbuff',
  'enemyinbuff',
  'teaminbuff',
  'outbuff',
  'atktargetlostbuff',
  'enemyisremove',
  'oncrit',
  'criting',
  'ondodge',
  'enemyoneverysec',
  'fallbuff',
]);
/** Shortest pause between two casts of an unlimited skill that starts with such an event. */
const SHORTEST_PAUSE_MS = 500;
/** Largest distance in pixels between the targets and a full-screen effect. */
const LARGEST_OFFSET = 150;
/** Values of `handletime`: when the script of a buff runs during a hit. */
const ATTACK_STEPS = new Set(['addatk', 'atk']);
const DAMAGE_STEPS = new Set(['addhurt', 'hurt', 'shield']);
/** Values of `isHarm`. A dynamic buff is good or bad by one of its parameters. */
const BUFF_EFFECTS: number[] = [
  BattleBuffConfig.BUFF_EFFECT_GOOD,
  BattleBuffConfig.BUFF_EFFECT_BAD,
  BattleBuffConfig.BUFF_EFFECT_DYNAMIC,
];
const HERO_PLACES = 6;
/** Columns that would overwrite values of the battle itself, because it copies the whole row into each buff. */
const RESERVED_BUFF_COLUMNS = ['value1', 'value2', 'time', 'index', 'params', 'organizer', 'skill', 'ext'];

const isEmpty = (cell: unknown): boolean =>
  cell === undefined || cell === null || cell === '' || cell === 0 || cell === '0' || cell === -1;
const list = (cell: unknown, separator = ','): string[] => (isEmpty(cell) ? [] : String(cell).split(separator));

type Report = (text: string) => void;
type CheckName = (column: string, names: { has(name: string): boolean }, name?: unknown) => void;

/** What the checks below share: the rows and ids of the battle tables, and the list of the problems found. */
function readBattleTables(tables: BattleTables) {
  const problems: string[] = [];
  const rows = (name: string): Row[] => {
    const table = tables[name];
    if (!table) return [];
    return table.data.map((cells) => Object.fromEntries(table.key.map((column, i) => [column, cells[i]])));
  };
  const firstCell = (row: Row) => Object.values(row)[0];
  const idsOf = (name: string) => new Set(rows(name).map((row) => String(firstCell(row))));
  const skills = new Map([...rows('Skill'), ...rows('ArmySkill')].map((row) => [String(row.id), row]));
  const skillsWithFollower = [...skills.values()].filter((row) => !isEmpty(row.nxt));
  return {
    tables,
    problems,
    rows,
    /** Returns a function that reports a problem in this row. */
    reporterFor:
      (table: string, id: unknown): Report =>
      (text) =>
        problems.push(`${table} ${id}: ${text}`),
    heroes: idsOf('Hero'),
    armies: idsOf('Army'),
    jobs: idsOf('HeroJob'),
    skActions: idsOf('SkAction'),
    summons: idsOf('SummonNPC'),
    maps: idsOf('BattleMap'),
    /** The places of full-screen effects, by the id in SkAction. A cell has several places: "dx,dy,delay|dx,dy,delay". */
    effectPlaces: new Map(rows('SkAction').map((row) => [row.id, list(row.screen_cfg2, '|')])),
    buffs: new Map(rows('Buff').map((row) => [String(row.key), row])),
    skills,
    /** Ids of skills that follow another one. */
    followers: new Set(skillsWithFollower.map((row) => String(row.nxt))),
  };
}
type Battles = ReturnType<typeof readBattleTables>;

/**
 * Finds names in the battle tables that lead nowhere. In a battle they fail silently: a skill never fires, or a buff
 * does nothing. Returns one line per problem.
 */
export function lintBattle(tables: BattleTables): string[] {
  const battles = readBattleTables(tables);
  for (const table of ['Skill', 'ArmySkill'])
    for (const row of battles.rows(table)) lintSkill(battles, row, battles.reporterFor(table, row.id));
  lintBuffs(battles);
  for (const table of ['Hero', 'Army'])
    for (const row of battles.rows(table)) lintUnit(battles, row, battles.reporterFor(table, row.id));
  lintSummons(battles);
  lintHitTimes(battles);
  lintBattlefields(battles);
  lintFormations(battles);
  return battles.problems;
}

/** Checks one skill: when it starts, whom it meets, under which conditions, and what it does. */
function lintSkill(battles: Battles, row: Row, report: Report): void {
  const checkName: CheckName = (column, names, name = row[column]) => {
    if (!isEmpty(name) && !names.has(String(name))) report(`${column} "${name}" is unknown`);
  };
  lintEvent(battles, row, report);
  lintRepetition(row, report);
  lintTargets(battles, row, report, checkName);
  lintJudges(row, report, checkName);
  lintAction(battles, row, report);
  lintNeededUnit(battles, row, report);
  lintChain(battles, row, report);
}

/** Checks the unit that a skill needs. With "myhero:1001" the skill works only if hero 1001 is in the team. */
function lintNeededUnit({ heroes, armies }: Battles, { isactive: neededUnit }: Row, report: Report): void {
  if (isEmpty(neededUnit)) return;
  const [kind, id] = String(neededUnit).split(':');
  const unitsByKind: Record<string, Set<string>> = { myhero: heroes, myarmy: armies };
  if (!unitsByKind[kind]?.has(id)) report(`isactive "${neededUnit}" names no hero or army`);
}

/** Checks that the skills which follow each other (`nxt`) come to an end. */
function lintChain({ skills }: Battles, row: Row, report: Report): void {
  const seen = new Set<string>();
  for (let next = String(row.id); skills.has(next); next = String(skills.get(next)!.nxt)) {
    if (seen.has(next)) {
      report(`its chain returns to ${next}`);
      break;
    }
    seen.add(next);
  }
}

/**
 * Checks when a skill starts. The column `when` names an event of the battle, such as "onhurt". A skill that another one
 * starts can have "chain" there instead.
 */
function lintEvent({ followers }: Battles, { id, when }: Row, report: Report): void {
  const isStartedByAnother = followers.has(String(id));
  const isKnown = EVENTS.has(when) || (isStartedByAnother && when === ONLY_AFTER_ANOTHER);
  if (!isKnown) report(`when "${when}" is unknown`);
  const isNormalAttack = when === BattleSkillConfig.WHEN_NORMAL;
  if (isStartedByAnother && isNormalAttack) report('a skill that follows another one never runs with when "normal"');
  // The battle knows this event, but never raises it.
  if (when === BattleSkillConfig.WHEN_TEAMONPOWER) report('nothing raises "teamonpower"');
}

/** Checks how often a skill starts. */
function lintRepetition(row: Row, report: Report): void {
  if (!Number(row.count)) report('a count of 0 never casts');
  const isUnlimited = row.count === -1;
  const hasPause = Number(row.cdTime) >= SHORTEST_PAUSE_MS;
  if (REPEATABLE_EVENTS.has(row.when) && isUnlimited && !hasPause)
    report(`"${row.when}" needs a cdTime of at least ${SHORTEST_PAUSE_MS}, or a count`);
}

/**
 * Checks whom a skill meets, and that everything else that it names exists. `object` selects the targets, `object2` some
 * of these, and `postobj` others if none are left.
 */
function lintTargets(battles: Battles, row: Row, report: Report, checkName: CheckName): void {
  const { selectors, specialKinds } = SkillTargetScript;
  if (isEmpty(row.object)) report('object is missing');
  checkName('object', { has: (name) => selectors.has(name) || specialKinds.has(name) });
  checkName('object2', selectors);
  checkName('postobj', selectors);
  // Special targets, such as the caster himself, are not searched, so there are no others.
  if (!isEmpty(row.postobj) && specialKinds.has(row.object))
    report(`postobj has no effect with object "${row.object}"`);
  // What the skill does, how it looks, and which skill follows.
  checkName('action', SkillActionScript.actions);
  checkName('preAction', PreActionScript.kinds);
  checkName('skAction', battles.skActions);
  checkName('nxt', battles.skills);
  lintFullScreenEffect(battles, row, report);
  lintTargetConditions(row, report);
}

/** Checks that the full-screen effect of a skill is near its targets. A place is "dx,dy,delay". */
function lintFullScreenEffect({ effectPlaces }: Battles, row: Row, report: Report): void {
  // Effects of other kinds use the same column of SkAction differently.
  if (isEmpty(row.fulleff)) return;
  const isFar = (place: string) => {
    const [dx, dy = 0] = place.split(',').map(Number);
    return Math.abs(dx) > LARGEST_OFFSET || Math.abs(dy) > LARGEST_OFFSET;
  };
  if (effectPlaces.get(row.skAction)?.some(isFar)) report('fulleff would appear outside of the battlefield');
}

/**
 * Checks the conditions by which a skill chooses its targets: "side:2,hp:min" for "by_prop", and comparisons such as
 * "side:1,hprate:<:5000" for "by_propex".
 */
function lintTargetConditions(row: Row, report: Report): void {
  const hasComparisons = row.object === 'by_propex';
  if (!hasComparisons && row.object !== 'by_prop') return;
  const conditions = list(row.objParam);
  if (hasComparisons)
    for (const condition of conditions) {
      // "side:1" has no operator, but a number in its place.
      const [, operator] = condition.split(':');
      const isNumber = /^\d+$/.test(operator);
      if (operator && !isNumber && !OPERATORS.includes(operator)) report(`operator "${operator}" is unknown`);
    }
  if (!conditions[0]?.startsWith('side:')) report('the conditions must begin with a side');
}

const JUDGES_WITH_VALUE = ['everysec', 'byrate', 'fallbuff'];

/** The columns for the conditions of a skill: those for its start, and those that choose the targets. */
const JUDGE_COLUMNS = [
  { judges: 'judge', values: 'judgeParam', raises: 'judgelvparam' },
  { judges: 'objudge', values: 'objudgeparam', raises: 'objudgeparamlv' },
];

/**
 * Splits a cell with one part for each judge. The judges "power|byrate" have values such as "|3000": none for the first
 * one, 3000 for the second one.
 */
const partsByJudge = (cell: unknown): string[] => String(cell ?? '').split('|');

/** Checks the conditions of a skill, which are called judges, their values, and how these rise with the skill's level. */
function lintJudges(row: Row, report: Report, checkName: CheckName): void {
  for (const columns of JUDGE_COLUMNS) {
    // Each of these cells has one part for each judge, in the same order.
    const judges = list(row[columns.judges], '|');
    const values = partsByJudge(row[columns.values]);
    const raises = partsByJudge(row[columns.raises]);
    for (const judge of judges) checkName(columns.judges, SkillJudgeScript, judge);
    const judgesWithoutValue = judges.filter((judge, i) => JUDGES_WITH_VALUE.includes(judge) && !values[i]);
    for (const judge of judgesWithoutValue) report(`"${judge}" needs a value in ${columns.values}`);
    raises.forEach((raisesOfJudge, i) => {
      const valueCount = values[i]?.split(',').length ?? 0;
      lintRaises(report, columns.raises, raisesOfJudge, valueCount);
    });
  }
}

const ATTRIBUTES = new BattleUnitData() as Row;

/** What the value of a parameter names: "buff" for the parameters "buffs" and "[buff]". */
const kindOf = (parameter: string): string => parameter.replace(/[[\]]|s$/g, '');

/**
 * Checks the values of an action or a buff (`effect`). `description` names its parameters, such as "buff, time, [rate]".
 * Those in brackets are optional.
 */
function lintParameters(battles: Battles, effect: string, values: string[], description: string, report: Report): void {
  const parameters = list(description, ', ');
  const needed = parameters.filter((name) => !name.startsWith('['));
  if (values.length < needed.length || values.length > parameters.length) {
    report(`"${effect}" takes ${description || 'nothing'}, not ${values.length} values`);
    return;
  }
  // The optional parameters are checked only if all of them have values.
  const hasAll = values.length === parameters.length;
  (hasAll ? parameters : needed).forEach((parameter, i) => {
    const kind = kindOf(parameter);
    for (const key of unknownKeys(battles, effect, kind, values[i]))
      report(`"${effect}": there is no ${kind} "${key}"`);
  });
}

/**
 * The keys in a value of an action or buff (`effect`) that do not exist. `kind` says what the keys name: attributes,
 * buffs or skills. Values of other kinds are not checked.
 */
function unknownKeys({ buffs, skills }: Battles, effect: string, kind: string, value: string): string[] {
  const checks: Record<string, (key: string) => boolean> = {
    // "str_summon" can also change how long a summoned unit lives.
    attribute: (key) => typeof ATTRIBUTES[key] === 'number' || (effect === 'str_summon' && key === 'time'),
    // "all" and "-1" mean all buffs. The text after a "-" only distinguishes buffs with the same effect.
    buff: (key) => ['all', '-1'].includes(key) || buffs.has(key.split('-')[0]),
    skill: (key) => skills.has(key),
  };
  const exists = checks[kind];
  if (!exists) return [];
  const isUnknown = (key: string) => !exists(key);
  const unknownTexts = value.split('|').filter(isUnknown);
  // A text that is unknown can be a list of keys, as in "atk_def". Keys with a "_" in their own name have been found
  // before.
  return unknownTexts.flatMap((text) => text.split('_')).filter(isUnknown);
}

/** The values for the action of a skill, such as "shield,6,700". Only those of "changeprop" are written "maxhp_1000_5". */
function valuesOfAction({ action, actParam }: Row): string[] {
  const cell = String(actParam ?? '');
  const separator = action === BattleSkillConfig.ACTION_CHANGEPROP ? '_' : ',';
  return cell ? cell.split(separator) : [];
}

/** Checks the values for the action of a skill, and how these values rise with the level of the skill. */
function lintAction(battles: Battles, row: Row, report: Report): void {
  const { action } = row;
  const values = valuesOfAction(row);
  lintRaises(report, 'lvparam', String(row.lvparam ?? ''), values.length);
  // "addbuff" itself has two values: the buff and its time. The others belong to the buff, see `lintBuff`.
  const ownValues = action === BattleSkillConfig.ACTION_ADDBUFF ? values.slice(0, 2) : values;
  const parameters = ACTION_PARAMETERS[action];
  if (parameters !== undefined) lintParameters(battles, action, ownValues, parameters, report);
  lintSpecialAction(battles, row, values, report);
}

/** Checks the rules that only single actions have. */
function lintSpecialAction(battles: Battles, row: Row, params: string[], report: Report): void {
  switch (row.action) {
    case BattleSkillConfig.ACTION_ADDBUFF:
      lintBuff(battles, params, report);
      break;
    case BattleSkillConfig.ACTION_CALLHERO:
      if (!battles.summons.has(params[0])) report(`there is no SummonNPC ${params[0]}`);
      break;
    case BattleSkillConfig.ACTION_CHANGEPROP:
      if (row.object !== BattleSkillConfig.TARGET_SELF)
        report('"changeprop" changes the caster: object must be "self"');
      break;
    case BattleSkillConfig.ACTION_CALLTEAMDEAD:
      if (![BattleSkillConfig.TARGET_ONETEAMDEAD, BattleSkillConfig.TARGET_MYHERODEAD].includes(row.object))
        report('"callteamdead" finds the dead only through "oneteamdead" or "myherodead"');
      break;
    default:
  }
}

/** Checks the buff that a skill adds. */
function lintBuff(battles: Battles, [key, time, ...params]: string[], report: Report): void {
  const buff = battles.buffs.get(key.split('-')[0]);
  if (!buff) return;
  if (!(Number(time) > 0)) report('a buff needs a time');
  const changesAttribute = buff.addfunc === 'propchange';
  const names = changesAttribute ? 'rate, plus' : (BUFF_PARAMETERS[buff.key] ?? '');
  lintParameters(battles, buff.key, params, names, report);
}

/** Checks the table of buffs (effects that last for a time). */
function lintBuffs({ tables, buffs, problems }: Battles): void {
  for (const column of tables.Buff?.key ?? [])
    if (RESERVED_BUFF_COLUMNS.includes(column))
      problems.push(`Buff: the column "${column}" would overwrite the battle's own value`);
  if (tables.Buff && tables.Buff.data.length !== buffs.size) problems.push('Buff: a key occurs twice');
  for (const [key, row] of buffs) {
    const report = (text: string) => problems.push(`Buff ${key}: ${text}`);
    lintBuffScripts(key, row, report);
    const harm = Number(row.isHarm);
    if (!BUFF_EFFECTS.includes(harm)) report(`isHarm ${row.isHarm} is unknown`);
    if (harm === BattleBuffConfig.BUFF_EFFECT_DYNAMIC && isEmpty(row.praJudgment))
      report('a dynamic buff needs praJudgment');
    // The buff that replaces this one, as "key:time:…". Only the text before the first comma names it.
    const [nextBuff] = list(row.turnbuff);
    if (nextBuff !== undefined && !buffs.has(nextBuff.split(':')[0])) report(`turnbuff "${nextBuff}" is unknown`);
  }
}

/** Checks that the functions which a buff names exist, and that it has any effect. */
function lintBuffScripts(key: string, row: Row, report: Report): void {
  for (const column of ['addfunc', 'delfunc', 'timefunc'])
    if (row[column] && !BuffActionScript.scripts.has(row[column])) report(`${column} "${row[column]}" is unknown`);
  lintHitScript(key, row.handletime, report);
  const hasFunction = row.handletime || row.addfunc || row.timefunc || row.delfunc;
  const isKnownToBattle = BUFF_KEYS.has(key) || Number(row.func) === BattleBuffConfig.BUFF_OVER;
  if (!hasFunction && !isKnownToBattle) report('does nothing');
}

/**
 * Checks the script of a buff that acts during each hit. `handletime` says when: while the attack or the damage is
 * computed. The script has the same key as the buff.
 */
function lintHitScript(key: string, handletime: string, report: Report): void {
  const actsDuringHits = handletime !== '';
  if (!actsDuringHits) return;
  const changesAttack = ATTACK_STEPS.has(handletime);
  if (!changesAttack && !DAMAGE_STEPS.has(handletime)) {
    report(`handletime "${handletime}" is unknown`);
    return;
  }
  const scripts = changesAttack ? BuffActionScript.atkScripts : BuffActionScript.hpScripts;
  if (!scripts.has(key)) report('there is no script with this key');
}

/** The skills in a cell such as "0:1401001,1:1411001|1421001". The number before a colon is the kind of the skills. */
const skillIdsIn = (cell: unknown): string[] =>
  String(cell)
    .split(/[,|]/)
    .map((entry) => entry.split(':').pop()!);

/** The skills that a troop can get by refinement (a random change of its skills), from a cell such as "121,122|123". */
const skillsOfRefinement = (cell: unknown): string[] =>
  list(cell)
    .flatMap((tier) => tier.split('|'))
    // Each of them exists as a plain skill (01) and as an awakened one (02).
    .flatMap((base) => [`${base}01`, `${base}02`]);

/** Checks a hero or a troop. */
function lintUnit({ jobs, skills }: Battles, row: Row, report: Report): void {
  if (!jobs.has(String(row.job))) report(`there is no HeroJob ${row.job}`);
  if (!/^\d+,\d+$/.test(row.size)) report(`size "${row.size}" must be "halfWidth,height"`);
  if (!isEmpty(row.skPt) && String(row.skPt).split('|').length !== 5) report('skPt needs five points');
  for (const id of battleSkillsOf(row)) if (!skills.has(id)) report(`there is no skill ${id}`);
}

/**
 * The skills that a hero or troop uses in battles, from cells such as "0:1401001,1:1411001|1421001,2:201|211". The third
 * group helps the work of a city.
 */
function battleSkillsOf({ sk, sk1 }: Row): string[] {
  const cityWorkSkills = skillIdsIn(String(sk).split(',')[2]);
  return [...skillIdsIn(sk), ...skillsOfRefinement(sk1)].filter((id) => !isEmpty(id) && !cityWorkSkills.includes(id));
}

/** Checks the units that skills call into the battle. */
function lintSummons(battles: Battles): void {
  for (const row of battles.rows('SummonNPC')) {
    const report = battles.reporterFor('SummonNPC', row.id);
    const isHero = Number(row.type) === 1;
    if (!(isHero ? battles.heroes : battles.armies).has(String(row.heroId)))
      report(`there is no unit ${row.heroId} of type ${row.type}`);
    for (const id of skillIdsIn(row.sk)) if (!battles.skills.has(id)) report(`there is no skill ${id}`);
  }
}

/** Checks when the hit of an action shows, as "delay:0". */
function lintHitTimes(battles: Battles): void {
  for (const row of battles.rows('SkAction'))
    if (!isEmpty(row.dmg_cfg) && !String(row.dmg_cfg).includes(':'))
      battles.reporterFor('SkAction', row.id)('without a colon only the first digit of dmg_cfg counts');
}

/** Checks the places of the heroes on each battlefield. */
function lintBattlefields(battles: Battles): void {
  for (const row of battles.rows('BattleMap')) {
    const report = battles.reporterFor('BattleMap', row.id);
    if (String(row.heropos).split('|').length !== HERO_PLACES) report('heropos needs six places');
    if (String(row.priority).split('|').length !== HERO_PLACES) report('priority needs six lists');
  }
}

/** Checks the rules of each kind of battle. */
function lintFormations(battles: Battles): void {
  for (const row of battles.rows('Formation')) {
    const report = battles.reporterFor('Formation', row.id);
    // The digits are the rules for skipping the battle, such as "10100031".
    if (!/^1\d{7}$/.test(String(row.skip))) report(`skip "${row.skip}" needs eight digits, the first a 1`);
    const hasOwnMap = Number(row.map) !== -1;
    if (hasOwnMap && !battles.maps.has(String(row.map))) report(`there is no BattleMap ${row.map}`);
    if (!(Number(row.totaltime) > 0) || !(Number(row.speedup) >= 1)) report('a battle needs a time and a speed');
    // Rules such as "side:1,judge:power|when:normal".
    const ruleKeys = list(row.limitSkills, '|')
      .flatMap((rule) => rule.split(','))
      .map((pair) => pair.split(':')[0]);
    for (const key of ruleKeys)
      if (!['side', 'when', 'judge', 'action', 'buff'].includes(key)) report(`limitSkills knows no "${key}"`);
  }
}

/**
 * Checks how the values of a skill rise with its level. "2:185,3:8" raises the second value by 185 with each level, and
 * the third one by 8. `valueCount` is the number of values that exist.
 */
function lintRaises(report: Report, column: string, raises: string, valueCount: number): void {
  for (const raise of list(raises)) {
    const [place, step] = raise.split(':').map(Number);
    const isValueThere = place >= 1 && place <= valueCount;
    if (!isValueThere || Number.isNaN(step)) report(`${column} "${raise}" raises no existing parameter`);
  }
}
