import { ComFunConfig } from '../../core/ComFunConfig';
import { prompt } from '../../core/prompt';
import { Text, type TextId } from '../../core/texts';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, Side } from '../../worldmap/cityRules';
import type { CityWarData } from './CityWarData';

// Rules of crusades: wars for special cities, which a legion plans for a certain hour.

const NO_DEFENCE_TEXT = 601837;
const CLAIM_FIRST_TEXT = 601841;
const NONE_PLANNED_TEXT = 601861;
const BEGINS_IN_TEXT = 601862;
const CONTINUES_TEXT = 503073;
const FIGHTS_TEXT = 503075;

/**
 * Whether the war is a crusade. Crusades are the wars for cities that are not normal ones (`isNormalCity`), apart from
 * the tutorial's simulated war.
 */
export const isCrusade = ({ cityId, guideState }: CityWarData): boolean =>
  !guideState && !CityData.isNormalCity(cityId);

/** Every member of the legion that leads the crusade is an attacker. */
export const crusadeSide = (city: CityCellData | null): Side =>
  city?.isAttackedByMyLegion() ? Side.ATTACK : Side.NONE;

/** The player's side in a war. When the war has ended, he keeps his side, because the result depends on it. */
export function sideIn(war: CityWarData, city: CityCellData | null): Side {
  if (war.hasBegun && city && city.m_nState < CityState.DECLARED) return war.myType;
  return isCrusade(war) ? crusadeSide(city) : (city?.m_nMyType ?? war.myType);
}

/**
 * What the clock counts down to (`goal`: server time in seconds), and the name of the legion that leads the crusade.
 */
export function crusadePhase(city: CityCellData, now: number): { goal: number; text: TextId; legion?: string } {
  const start = city.getRecentTFTIme();
  const end = start && LegionData.getTFBattleEndTime(start);
  const isOver = city.m_nState < CityState.FOUGHT_FOR && now >= end;
  const legion = LegionData.getLegionSimpleInfo(city.getRecentTFLegionID(!isOver) ?? 0)?.strName;
  if (city.m_nState >= CityState.FOUGHT_FOR) return { goal: end, text: FIGHTS_TEXT, legion };
  if (isOver) return { goal: city.getRecentTFTIme(false), text: Text.ATTACKS_IN, legion };
  return now < start ? { goal: start, text: Text.ATTACKS_IN, legion } : { goal: end, text: CONTINUES_TEXT, legion };
}

/** Whether the player cannot send groups to this side of a crusade. If so, a prompt shows him the reason. */
export function isCrusadeRefused(cityId: number, city: CityCellData | null, side: Side, joined: Side): boolean {
  const reward = LegionData.getTfAwardState(city);
  if (side === Side.DEFENCE) prompt(NO_DEFENCE_TEXT);
  else if (reward === 1) prompt(CLAIM_FIRST_TEXT);
  else if (joined !== Side.ATTACK || reward) {
    const next = LegionData.getNextTF(cityId, true);
    if (next) prompt(BEGINS_IN_TEXT, ComFunConfig.frameTime(next.startTime - CharData.time));
    else prompt(NONE_PLANNED_TEXT);
  } else return false;
  return true;
}
