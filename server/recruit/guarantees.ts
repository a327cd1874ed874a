import { Setting, type SettingId } from '../../src/core/settings';
import { leftOfPeriod, leftOfSteps, UnitGrade } from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { numberSetting, setting } from '../core/tables';

// Each pool guarantees a hero or troop type of a high grade after some draws.

interface Guarantee {
  grade: UnitGrade;
  /** Draws until the next guaranteed entry, after `total` draws. 1 means that the next draw brings it. */
  drawsLeft(total: number): number;
}

const atPeriod = (grade: UnitGrade, id: SettingId, more = 0): Guarantee => ({
  grade,
  drawsLeft: (total) => leftOfPeriod(total, numberSetting(id) + more),
});
const atSteps = (grade: UnitGrade, id: SettingId): Guarantee => ({
  grade,
  drawsLeft: (total) => leftOfSteps(total, setting(id)),
});

/**
 * Rules that guarantee a hero or troop type of a high grade after some draws, by pool. The highest grade comes first.
 */
export const GUARANTEES: Partial<Record<PubTab, Guarantee[]>> = {
  [PubTab.Senior]: [
    atSteps(UnitGrade.SSS, Setting.SENIOR_SSS_STEPS),
    atSteps(UnitGrade.SS, Setting.SENIOR_SS_STEPS),
    { grade: UnitGrade.S, drawsLeft: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.God]: [atPeriod(UnitGrade.SSS, Setting.GOD_SSS_PERIOD, 1)],
  [PubTab.HERORECUIT]: [
    atPeriod(UnitGrade.SSS, Setting.LIMITED_SSS_PERIOD),
    atPeriod(UnitGrade.SS, Setting.LIMITED_SS_PERIOD),
  ],
  [PubTab.CROSS_SERVER]: [
    atSteps(UnitGrade.SSS, Setting.SEASON_SS_STEPS),
    { grade: UnitGrade.S, drawsLeft: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.Army_Normal]: [
    atPeriod(UnitGrade.SS, Setting.TROOPS_SS_PERIOD),
    atPeriod(UnitGrade.A, Setting.TROOPS_A_PERIOD),
  ],
  [PubTab.Army_Senior]: [
    atPeriod(UnitGrade.SSS, Setting.SENIOR_TROOPS_SSS_PERIOD),
    atPeriod(UnitGrade.S, Setting.SENIOR_TROOPS_S_PERIOD),
  ],
};
