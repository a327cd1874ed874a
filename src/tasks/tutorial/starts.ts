import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { GuideRow } from './GuideLogic';
import { BATTLE_SCENE, isPointing, stepsFrom } from './steps';
import { isCity } from './targets';

/** Steps with a lower id are the opening, which takes only a minute and can't be skipped. */
export const FIRST_SKIPPABLE_STEP = 200;
const REFUSED = 0;
const GIFT_HERO = 1027;
const FIRST_TRIAL = 101;
const NEW_TROOP = 400;

/** The steps up to the first real battle for a city; empty if the tutorial has no such battle. */
function wayToFirstBattle(): GuideRow[] {
  const [first] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
  const opening = first ? stepsFrom(first.step) : [];
  const battle = opening.findIndex(
    ({ scene, param }, i) => scene === BATTLE_SCENE && !param && i > 0 && isPointing(opening[i - 1]),
  );
  return opening.slice(0, battle + 1);
}

/**
 * The step that leads to the first city battle, or 0 if the player has won it. Later lessons show functions that he can
 * hardly use before that victory.
 */
export function owedBattle(): number {
  const { WorldMapData } = ManageBasis.classes;
  const firstCity = WorldMapData.getPreCityData(0)?.id ?? 0;
  if (CharData.GuideStep <= 0 || WorldMapData.getCityHeroIdx(firstCity)) return 0;
  return wayToFirstBattle().findLast(({ param }) => isCity(param))?.step ?? 0;
}

const starsOf = (hero: number) => ManageBasis.classes.HeroData.getHeroById(hero)?.star ?? 0;

/**
 * Lessons with a condition, by their first step. Each returns the step to start: its own, a replacement, or `REFUSED`.
 */
const LESSONS_WITH_CONDITION: Record<number, () => number> = {
  101: () => (SysGameConfig.GUIDE_CURSTEPID > 101 ? REFUSED : 101),
  201() {
    const { InstanceYXSLLogic, CampData } = ManageBasis.classes;
    const isKnown = !!InstanceYXSLLogic.data.getTrialsInfo()[FIRST_TRIAL] || CampData.inst.getArmyLv(NEW_TROOP) > 10;
    return isKnown ? REFUSED : 201;
  },
  501: () => (Object.keys(ManageBasis.classes.HeroData.getHero()).length < 5 ? REFUSED : 501),
  801() {
    const isOwned = ManageBasis.classes.HeroData.getHeroById(GIFT_HERO);
    if (CharData.isTV()) return isOwned ? 3001 : 801;
    return !isOwned && starsOf(CharData.isFY() ? 3011 : 1019) > 0 ? 801 : 3001;
  },
  1101: () => (CharData.MountIdx > 1 ? REFUSED : 1101),
  2401: () => (ManageBasis.classes.TowerData.isStart ? 2401 : 2901),
  2701: () => (ManageBasis.classes.CampData.inst.getIsSupOpen() ? 2701 : 2801),
  3601: () => (ManageBasis.classes.LegionData.checkLegionCanApply() ? 3701 : 3601),
  // The lesson shows how a hero gains levels from books, so the player must own enough of them.
  5101() {
    const { HeroData } = ManageBasis.classes;
    const canRead = Object.values(HeroData.getHero()).some(
      (hero) => HeroData.isBestFive(hero.id) && HeroData.getIsUpLevel(hero),
    );
    return canRead ? 5101 : REFUSED;
  },
};

/** The step to start when `step` is requested; 0 for none. */
export function startOf(step: number): number {
  const owed = owedBattle();
  if (owed && !wayToFirstBattle().some((row) => row.step === step)) return owed;
  return LESSONS_WITH_CONDITION[step]?.() ?? step;
}
