import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { BattleUtils } from './BattleUtils';
import { attribute } from './buffScripts';
import { getEmptyPostion } from './placement';
import type { Param, TableRow } from './types';
import type { SkillAction } from './SkillAction';

// The action that summons a unit.

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
/** Where the unit appears. Otherwise it is at the target. */
enum SummonPlace {
  BEFORE_TARGET = 1,
  BEHIND_TARGET,
}

const SUMMON_PROPERTIES = [
  'atk',
  'def',
  'maxhp',
  'hit',
  'dodge',
  'crit',
  'decrit',
  'critdmg',
  'spd',
  'atkspd',
] as const;

/**
 * Attributes of a summoned unit: the values in its table row. To attack, defence and hit points, the skill can add a
 * share of the caster's value. Only such an attribute also gets a bonus for each level of the skill.
 */
function summonedAttributes(
  organizer: BattleUnitData,
  skill: BattleSkillData,
  row: TableRow<'SummonNPC'>,
): Record<string, number> {
  const [, , , atkRate, defRate, maxhpRate] = skill.actParamArr;
  const casterRates: Record<string, Param> = { atk: atkRate, def: defRate, maxhp: maxhpRate };
  // `lvProperty` begins with the bonus for each level: "20,…".
  const [bonusPerLevel] = String(row.lvProperty ?? '').split(',');
  const levelBonus = skill.lv * (Number(bonusPerLevel) || 0);
  const props: Record<string, number> = {};
  for (const name of SUMMON_PROPERTIES) {
    const base = Number(row[name]) || 0;
    const casterRate = Number(casterRates[name]) || 0;
    const casterShare = (casterRate / PER_10000) * attribute(organizer, name);
    const getsCasterShare = casterRate !== 0;
    props[name] = getsCasterShare ? Math.floor(casterShare + base + levelBonus) : base;
  }
  props.hp = props.maxhp;
  return props;
}

/** Skills of a summoned unit, by id, with the level of the summoning skill. The row has "0:id" or "0:id,0:id|id…". */
function summonedSkills(row: TableRow<'SummonNPC'>, level: number): Record<string, number> {
  const skills: Record<string, number> = {};
  const lists = BattleUtils.paramStrToArr(row.sk);
  if (lists[0]?.[1]) skills[lists[0][1]] = level;
  if (lists.length === 2) for (const id of lists[1][1]?.split('|') ?? []) skills[id] = level;
  return skills;
}

/** Summons a unit for some time. The parameters are explained in `ACTION_PARAMETERS`. */
export const callHero: SkillAction = (controller, cast, organizer, target, skill, hit) => {
  const row = skill.summonTemp;
  if (!row) return;
  const battle = cast.battleData;
  const [, place, distance, , , , seconds, idOption] = skill.actParamArr;
  // The unit looks like the one that has triggered the skill, like a given one, or like the one in its row.
  const model = idOption === 'trigger' ? cast.trigger?.[0] : undefined;
  const givenId = Number(idOption) ? idOption : row.heroId;
  const defId = model ? model.defId : givenId;

  const props = summonedAttributes(organizer, skill, row);
  organizer.summonNum += 1;
  let shift = 0;
  if (Number(place) === SummonPlace.BEFORE_TARGET) shift = -Number(distance);
  else if (Number(place) === SummonPlace.BEHIND_TARGET) shift = Number(distance);
  const [x, y] = getEmptyPostion(battle.mainUnits, target.x + shift, target.y - shift, 60);

  const unit = battle.addUnitNew(
    { defId: Number(defId), lv: skill.lv, skill: summonedSkills(row, skill.lv), props, x, y },
    Number(row.type),
    organizer.isAtt,
    -1,
    true,
  );
  unit.aliveTime = Number(seconds) * 1000 || 0;
  if (model) {
    unit.atkDis = model.atkDis;
    unit.atkDisBase = model.atkDis;
    unit.atkspd = model.atkspd;
  }
  unit.dir = BattleConfig.DIR_UP_RIGHT;
  unit.isSummon = true;
  unit.summonerIndex = organizer.index;
  BattleBuffLogic.buffDealWhenCallHero(controller, battle, organizer, unit);
  hit.summon = unit;
  hit.ext = { summonIndex: unit };
};
