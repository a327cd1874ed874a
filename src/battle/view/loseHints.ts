import { BattleType } from '../../core/BattleType';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { Platform } from '../../core/Platform';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleViewConfig } from './BattleViewConfig';

export interface LoseHint {
  key: string;
  /** The player's value in percent of the recommended value. */
  per: number;
  /** The player's value. */
  atk: number;
  /** The recommended value, or the player's if that is higher. */
  def: number;
  /** How much the value needs improvement. */
  sort: number;
  /** Order of hints with the same `sort`. */
  rank: number;
}

const WEIGHTS_ROW = 999;
const TIE_ORDER_ROW = 1000;
const COUNTED_SKILL_SIGN = 14;
const { UNIT_TYPE_HERO } = BattleConfig;

type Standards = Record<string, unknown>;
const standardsOf = (level: number): Standards | undefined =>
  TemplateReader.getTemplateById(TemplateReader.BATTLE_FAIL_GUIDE, level) as Standards | undefined;
const average = (values: number[]): number =>
  values.length ? values.reduce((sum, value) => sum + value, 0) / values.length : 0;
const total = (values: number[]): number => values.reduce((sum, value) => sum + value, 0);
/** The table recommends skill levels for every fifth player level, but on the platform `TAVO` for every level. */
const skillStandardLevel = (level: number): number =>
  SysGameConfig.Platform === Platform.TAVO ? level : Math.floor(level / 5) * 5 || 1;

/** Units of the player's side. */
const ownUnits = (battle: BattleData): BattleUnitData[] => (BattleViewConfig.REVERSE ? battle.defArr : battle.attArr);

export const ownHeroes = (battle: BattleData): BattleUnitData[] =>
  ownUnits(battle).filter((unit) => unit.type === UNIT_TYPE_HERO);

/**
 * Returns the player's values that are compared with recommended ones. Values of features that he has not unlocked are
 * left out.
 */
export function ownValues(battle: BattleData): Record<string, number> {
  const isAttacker = !BattleViewConfig.REVERSE;
  const side = battle.getBaseData(isAttacker);
  const heroes = ownHeroes(battle);
  const troops = ownUnits(battle).filter((unit) => unit.type !== UNIT_TYPE_HERO);
  const equip = ManageBasis.classes.EquipData.inst;
  const values: Record<string, number> = {};
  if (isUnlocked(FunctionManageIdx.HERO_LV)) values.herolv = average(heroes.map((unit) => unit.lv));
  if (isUnlocked(FunctionManageIdx.HOME_CAMP_LEVEL)) values.armylv = average(troops.map((unit) => unit.lv));
  if (isUnlocked(FunctionManageIdx.HERO_ASCEND_STAR)) values.herostar = total(heroes.map((unit) => unit.star + 1));
  if (isUnlocked(FunctionManageIdx.TEMPLE_GODBEAST)) values.ridelv = side.mount?.mountLvId ?? 0;
  if (isUnlocked(FunctionManageIdx.TEMPLE_ARTIFACT)) values.godweapen = side.weapon?.lv ?? 0;
  if (isUnlocked(FunctionManageIdx.HERO_SKILL)) values.heroskill = total(heroes.flatMap(countedSkills));
  if (isUnlocked(FunctionManageIdx.HERO_TALENT)) values.herotalent = total(heroes.map((unit) => unit.talent));
  if (isUnlocked(FunctionManageIdx.HOME_BOOM)) values.buildingboom = side.boomLv;
  if (equip.isOpenBySuitId()) values.equipment = equip.curEquipCount;
  values.herorank = total(heroes.map((unit) => unit.rank));
  values.lvlimit = CharData.lv;
  if (battle.type === BattleType.COMBAT_TYPE_ZX) Object.assign(values, valuesForCampaign(battle));
  return values;
}

const isUnlocked = (id: FunctionManageIdx) => FunctionManage.inst.IsOpen(id);

/** After a battle of the campaign, the numbers of soldiers and heroes are compared too. */
function valuesForCampaign(battle: BattleData): Record<string, number> {
  const heronum = HeroData.getHeroNum();
  return isUnlocked(FunctionManageIdx.HOME_CAMP) ? { armynum: battle.atkBaseNow.armynum1, heronum } : { heronum };
}

const countedSkills = (unit: BattleUnitData): number[] =>
  unit.skillList.filter((skill) => skill.sign === COUNTED_SKILL_SIGN).map((skill) => skill.lv);

/** Sum of the levels that a hero's skills should have. */
const recommendedSkillLevels = (hero: BattleUnitData): number =>
  Number(standardsOf(skillStandardLevel(hero.lv))?.heroskill ?? 0) * countedSkills(hero).length;

const recommendedRank = (hero: BattleUnitData): number => Number(standardsOf(hero.lv)?.herorank ?? 0);

/**
 * The value that the player should have; `NaN` if the table recommends none. Skills and ranks depend on the level of
 * each hero, all other values on the player's level.
 */
function recommendedValue(key: string, heroes: BattleUnitData[], playerLevel: number): number {
  switch (key) {
    case 'heroskill':
      return total(heroes.map(recommendedSkillLevels));
    case 'herorank':
      return total(heroes.map(recommendedRank));
    default:
      return Number(standardsOf(playerLevel)?.[key]);
  }
}

/** Returns the hints, the weakest point first. Values without a recommended value are left out. */
export function loseHints(values: Record<string, number>, heroes: BattleUnitData[], level: number): LoseHint[] {
  const hints = Object.entries(values).flatMap(([key, value]) => {
    const recommended = recommendedValue(key, heroes, level);
    return Number.isFinite(recommended) && Number.isFinite(value) ? hintFor(key, value, recommended) : [];
  });
  return hints.sort((a, b) => b.sort - a.sort || a.rank - b.rank);
}

/** The more of the recommended value is missing, and the higher the weight of the value, the higher is `sort`. */
function hintFor(key: string, value: number, recommended: number): LoseHint {
  const rank = Number(standardsOf(TIE_ORDER_ROW)?.[key]) || 0;
  const isReached = !recommended || recommended <= value;
  if (isReached) return { key, atk: value, def: value, per: 100, sort: 0, rank };
  const percentage = Math.ceil((value / recommended) * 100);
  const missingShare = (recommended - value) / recommended;
  const weight = Number(standardsOf(WEIGHTS_ROW)?.[key] ?? 1);
  return { key, atk: value, def: recommended, per: percentage, sort: missingShare * weight, rank };
}
