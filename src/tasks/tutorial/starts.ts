import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { GuideRow } from './GuideLogic';
import { BATTLE_SCENE, isPointing, stepsFrom } from './steps';
import { isCity } from './targets';

/** Steps before this one cannot be skipped: they are over in a minute. */
export const SKIPPED_FROM = 200;
const REFUSED = 0;
const FIRST_GIFT = 1027;
const FIRST_TRIAL = 101;
const NEW_TROOP = 400;

/** The opening up to its first real battle for a city; nothing where it has none. */
function wayToFirstBattle(): GuideRow[] {
  const [first] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
  const opening = first ? stepsFrom(first.step) : [];
  const battle = opening.findIndex(
    ({ scene, param }, i) => scene === BATTLE_SCENE && !param && i > 0 && isPointing(opening[i - 1]),
  );
  return opening.slice(0, battle + 1);
}

/**
 * Where the way to the first battle begins for whoever has not won it, else 0: he can do little of what the lessons
 * after it show.
 */
export function owedBattle(): number {
  const { WorldMapData } = ManageBasis.classes;
  const firstCity = WorldMapData.getPreCityData(0)?.id ?? 0;
  if (CharData.GuideStep <= 0 || WorldMapData.getCityHeroIdx(firstCity)) return 0;
  return wayToFirstBattle().findLast(({ param }) => isCity(param))?.step ?? 0;
}

const starsOf = (hero: number) => ManageBasis.classes.HeroData.getHeroById(hero)?.star ?? 0;

/** Lessons that need something, and the one that takes their place without it. */
const RULES: Record<number, () => number> = {
  101: () => (SysGameConfig.GUIDE_CURSTEPID > 101 ? REFUSED : 101),
  201() {
    const { InstanceYXSLLogic, CampData } = ManageBasis.classes;
    const isKnown = !!InstanceYXSLLogic.data.getTrialsInfo()[FIRST_TRIAL] || CampData.inst.getArmyLv(NEW_TROOP) > 10;
    return isKnown ? REFUSED : 201;
  },
  501: () => (Object.keys(ManageBasis.classes.HeroData.getHero()).length < 5 ? REFUSED : 501),
  801() {
    const isOwned = ManageBasis.classes.HeroData.getHeroById(FIRST_GIFT);
    if (CharData.isTV()) return isOwned ? 3001 : 801;
    return !isOwned && starsOf(CharData.isFY() ? 3011 : 1019) > 0 ? 801 : 3001;
  },
  1101: () => (CharData.MountIdx > 1 ? REFUSED : 1101),
  2401: () => (ManageBasis.classes.TowerData.isStart ? 2401 : 2901),
  2701: () => (ManageBasis.classes.CampData.inst.getIsSupOpen() ? 2701 : 2801),
  3601: () => (ManageBasis.classes.LegionData.checkLegionCanApply() ? 3701 : 3601),
  // It speaks of books that nobody has read.
  5101() {
    const { HeroData } = ManageBasis.classes;
    const canRead = Object.values(HeroData.getHero()).some(
      (hero) => HeroData.isBestFive(hero.id) && HeroData.getIsUpLevel(hero),
    );
    return canRead ? 5101 : REFUSED;
  },
};

/** The step to start instead of this one; 0 for none. */
export function startOf(step: number): number {
  const owed = owedBattle();
  if (owed && !wayToFirstBattle().some((row) => row.step === step)) return owed;
  return RULES[step]?.() ?? step;
}
