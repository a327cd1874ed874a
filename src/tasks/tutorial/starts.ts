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
/** Troop type that players get in the trials. */
const NEW_TROOP = 400;
const TRAINED_TROOP_LEVEL = 10;

/** The steps up to the first real battle for a city; empty if the tutorial has no such battle. */
function wayToFirstBattle(): GuideRow[] {
  const [firstStep] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
  const opening = firstStep ? stepsFrom(firstStep.step) : [];
  const battleIndex = opening.findIndex(({ scene, param }, i) => {
    // Battles that the tutorial only shows have a `param`, or follow a step without a tap.
    const isStartedByPlayer = i > 0 && isPointing(opening[i - 1]);
    return scene === BATTLE_SCENE && !param && isStartedByPlayer;
  });
  return opening.slice(0, battleIndex + 1);
}

/**
 * The step that leads to the first city battle, or 0 if the player has won it. Later lessons show functions that he can
 * hardly use before that victory.
 */
export function unwonFirstBattle(): number {
  const { WorldMapData } = ManageBasis.classes;
  const firstCity = WorldMapData.getPreCityData(0)?.id ?? 0;
  const hasWon = WorldMapData.getCityHeroIdx(firstCity) > 0;
  const hasStepToResume = CharData.GuideStep > 0;
  if (!hasStepToResume || hasWon) return 0;
  return wayToFirstBattle().findLast(({ param }) => isCity(param))?.step ?? 0;
}

const starsOf = (hero: number) => ManageBasis.classes.HeroData.getHeroById(hero)?.star ?? 0;

/**
 * Lessons with a condition, by their first step. Each returns the step to start: its own, a replacement, or `REFUSED`.
 */
const LESSONS_WITH_CONDITION: Record<number, () => number> = {
  // The beginning of the game. Ignored while a later step is running.
  101: () => (SysGameConfig.GUIDE_CURSTEPID > 101 ? REFUSED : 101),
  // The trials. Players who know them already do not need the lesson.
  201() {
    const { InstanceYXSLLogic, CampData } = ManageBasis.classes;
    const hasBegun = !!InstanceYXSLLogic.data.getTrialsInfo()[FIRST_TRIAL];
    const hasTrainedTroop = CampData.inst.getArmyLv(NEW_TROOP) > TRAINED_TROOP_LEVEL;
    return hasBegun || hasTrainedTroop ? REFUSED : 201;
  },
  // The field map.
  501: () => (Object.keys(ManageBasis.classes.HeroData.getHero()).length < 5 ? REFUSED : 501),
  801() {
    const ownsGiftHero = ManageBasis.classes.HeroData.getHeroById(GIFT_HERO);
    if (CharData.isTV()) return ownsGiftHero ? 3001 : 801;
    const ownsEarlierHero = starsOf(CharData.isFY() ? 3011 : 1019) > 0;
    return !ownsGiftHero && ownsEarlierHero ? 801 : 3001;
  },
  1101: () => (CharData.MountIdx > 1 ? REFUSED : 1101),
  // The tower. While it is closed, the tutorial only says that it exists.
  2401: () => (ManageBasis.classes.TowerData.isStart ? 2401 : 2901),
  2701: () => (ManageBasis.classes.CampData.inst.getIsSupOpen() ? 2701 : 2801),
  // The race between legions. A player without a legion is led to the list of legions instead.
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

/** The step to start when `step` is requested; 0 for none. Steps after the first battle wait until it is won. */
export function startOf(step: number): number {
  const battleStep = unwonFirstBattle();
  const isBeforeVictory = wayToFirstBattle().some((row) => row.step === step);
  if (battleStep && !isBeforeVictory) return battleStep;
  return LESSONS_WITH_CONDITION[step]?.() ?? step;
}
