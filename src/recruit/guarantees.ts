import type { ActivityInfo } from '../activity/ActivityInfo';
import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { leftOfPeriod, leftOfSteps, UnitGrade } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import { Text, type TextId } from '../core/texts';

// After a number of draws without a hero or troop type of a high grade, the next one is guaranteed. These functions
// answer how many draws are left until then. The guarantee of grade SSS is shown from the recruit level on at which
// such heroes join the pools.

const setting = (id: SettingId) => TemplateReader.getGameConfig(id);
const drawsFrom = (tab: PubTab) => PubData.current.getRecruitTotalValue(tab);

// Senior pool

/** Draws from one guaranteed hero of grade S to the next. */
const DRAWS_PER_S_HERO = 10;

/** Draws left until a hero of grade S. */
const getInevitableHeroValue = (): number => leftOfPeriod(drawsFrom(PubTab.Senior), DRAWS_PER_S_HERO);
export const getInevitableHeroSSValue = (): number =>
  leftOfSteps(drawsFrom(PubTab.Senior), setting(Setting.SENIOR_SS_STEPS));
export const getInevitableHeroSSSValue = (): number =>
  leftOfSteps(drawsFrom(PubTab.Senior), setting(Setting.SENIOR_SSS_STEPS));

// Pools of events

/** Draws left until an SSS hero in the pool of the gods. */
const getGodInevitableHeroValue = (): number =>
  leftOfPeriod(drawsFrom(PubTab.God), Number(setting(Setting.GOD_SSS_PERIOD)) + 1);

/** Draws left until an SS hero in the pool of the limited hero. */
const getHerorecuitInevitableHeroValue = (): number =>
  leftOfPeriod(drawsFrom(PubTab.HERORECUIT), Number(setting(Setting.LIMITED_SS_PERIOD)));
export const getHerorecuitInevitableSSSHeroValue = (): number =>
  leftOfPeriod(drawsFrom(PubTab.HERORECUIT), Number(setting(Setting.LIMITED_SSS_PERIOD)));

/** Draws left until a hero of grade S in the cross-server pool, whose event counts the draws. */
export const getActivityInevitableHeroValue = (event: ActivityInfo): number =>
  leftOfPeriod(event.mapOtherInfo.value ?? 0, DRAWS_PER_S_HERO);
export const getActivityInevitableHeroSSValue = (event: ActivityInfo): number =>
  leftOfSteps(event.mapOtherInfo.value ?? 0, setting(Setting.SEASON_SS_STEPS));

// Troop pools

/** Settings with the number of draws from one guaranteed troop type to the next, by pool and grade. */
const TROOP_PERIODS: Partial<Record<PubTab, Record<string, SettingId>>> = {
  [PubTab.Army_Normal]: { A: Setting.TROOPS_A_PERIOD, SS: Setting.TROOPS_SS_PERIOD },
  [PubTab.Army_Senior]: { S: Setting.SENIOR_TROOPS_S_PERIOD, SSS: Setting.SENIOR_TROOPS_SSS_PERIOD },
};

/** Draws left until a troop type of this grade. */
export function getNeedValue(tab: PubTab, grade = 'A'): number {
  const period = TROOP_PERIODS[tab]?.[grade];
  return period ? leftOfPeriod(drawsFrom(tab), Number(setting(period))) : 0;
}

// Recruit level for SSS heroes

/** A recruit level that no player can reach. */
export const NO_LEVEL = 9999;

/** Lowest recruit level at which an SSS hero joins a pool; `NO_LEVEL` if none does. */
export function getMinSssRecuitLv(): number {
  const levels = TemplateReader.getTemplateArray(TemplateReader.RateShow).flatMap(({ item, lv }) => {
    const [type, id] = item.split(':').map(Number);
    const isHero = type === GameDataConfig.COST_TYPE_HERO;
    const isSssHero =
      isHero && Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === UnitGrade.SSS;
    return isSssHero && lv ? [lv] : [];
  });
  return Math.min(NO_LEVEL, ...levels);
}

/** Whether the player's recruit level raises the chance of SSS heroes. */
export function isFeedSssOpen(): boolean {
  const firstLevel = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK).find(({ addsss }) => addsss > 0);
  return PubData.current.recuitLv >= (firstLevel?.id ?? NO_LEVEL);
}

// Texts on the cards of the hero pools

/** Texts with the number of draws left until a hero of each grade is guaranteed. */
export function guaranteeTexts(tab: PubTab): [string, string, string] {
  const text = (id: TextId, value: number) => TemplateReader.getLanguageById(id, [value]);
  switch (tab) {
    case PubTab.Senior:
      return [
        text(Text.CERTAIN_PICK_IN, getInevitableHeroValue()),
        text(Text.CERTAIN_SS_IN, getInevitableHeroSSValue()),
        seniorSssText(),
      ];
    case PubTab.God:
      return [text(Text.CERTAIN_SSS_IN, getGodInevitableHeroValue()), '', ''];
    case PubTab.HERORECUIT:
      return [
        text(Text.CERTAIN_SS_IN, getHerorecuitInevitableHeroValue()),
        text(Text.CERTAIN_SSS_IN, getHerorecuitInevitableSSSHeroValue()),
        '',
      ];
    default:
      return ['', '', ''];
  }
}

/**
 * Text with the draws left until a guaranteed SSS hero, or with the recruit level at which such heroes join the pool.
 */
function seniorSssText(): string {
  const sssLevel = getMinSssRecuitLv();
  if (PubData.current.recuitLv >= sssLevel)
    return TemplateReader.getLanguageById(Text.CERTAIN_SSS_IN, [getInevitableHeroSSSValue()]);
  return sssLevel < NO_LEVEL ? TemplateReader.getLanguageById(Text.SSS_FROM_LEVEL, [sssLevel]) : '';
}
