import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { GuideRow } from './GuideLogic';
import { BATTLE_SCENE, isPointing, stepsFrom } from './steps';
import { isCity } from './targetKinds';

/** Steps with a lower id are the opening, which takes only a minute and can't be skipped. */
export const FIRST_SKIPPABLE_STEP = 200;
/** Returned by `stepToStartFor` if no step may start now. */
export const NO_STEP = 0;
const GIFT_HERO = 1027;
const FIRST_TRIAL = 101;
/** Troop type that players get in the trials. */
const NEW_TROOP = 400;
const TRAINED_TROOP_LEVEL = 10;

/** Whether the step is a battle that the player starts with a tap, and not one that the tutorial only shows. */
function isRealBattle({ scene, param }: GuideRow, previousStep: GuideRow | undefined): boolean {
  const isStartedByTap = !!previousStep && isPointing(previousStep);
  // `param` names the battle to show.
  return scene === BATTLE_SCENE && !param && isStartedByTap;
}

/** The steps up to the first real battle for a city; empty if the tutorial has no such battle. */
function wayToFirstBattle(): GuideRow[] {
  const [firstStep] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
  const opening = firstStep ? stepsFrom(firstStep.step) : [];
  const battleIndex = opening.findIndex((step, i) => isRealBattle(step, opening[i - 1]));
  const hasBattle = battleIndex >= 0;
  return hasBattle ? opening.slice(0, battleIndex + 1) : [];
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

/**
 * Lessons with a condition, by their first step. Each returns the step to start: its own, a replacement, or `NO_STEP`.
 */
const LESSONS_WITH_CONDITION: Record<number, () => number> = {
  // The beginning of the game. Ignored while a later step is running.
  101: () => (SysGameConfig.GUIDE_CURSTEPID > 101 ? NO_STEP : 101),
  // The trials. Players who know them already do not need the lesson.
  201() {
    const { InstanceYXSLLogic, CampData } = ManageBasis.classes;
    const hasBegun = !!InstanceYXSLLogic.data.getTrialsInfo()[FIRST_TRIAL];
    const hasTrainedTroop = CampData.inst.getArmyLv(NEW_TROOP) > TRAINED_TROOP_LEVEL;
    return hasBegun || hasTrainedTroop ? NO_STEP : 201;
  },
  // The field map.
  501: () => (Object.keys(ManageBasis.classes.HeroData.getHero()).length < 5 ? NO_STEP : 501),
  801() {
    const ownsGiftHero = ManageBasis.classes.HeroData.getHeroById(GIFT_HERO);
    if (CharData.isTV()) return ownsGiftHero ? 3001 : 801;
    const earlierHero = ManageBasis.classes.HeroData.getHeroById(CharData.isFY() ? 3011 : 1019);
    const ownsEarlierHero = (earlierHero?.star ?? 0) > 0;
    return !ownsGiftHero && ownsEarlierHero ? 801 : 3001;
  },
  1101: () => (CharData.MountIdx > 1 ? NO_STEP : 1101),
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
    return canRead ? 5101 : NO_STEP;
  },
};

/** The step to start when `step` is requested, or `NO_STEP`. Steps after the first battle wait until it is won. */
export function stepToStartFor(step: number): number {
  const battleStep = unwonFirstBattle();
  const isBeforeVictory = wayToFirstBattle().some((row) => row.step === step);
  if (battleStep && !isBeforeVictory) return battleStep;
  return LESSONS_WITH_CONDITION[step]?.() ?? step;
}
