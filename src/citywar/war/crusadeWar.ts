import { ComFunConfig } from '../../core/ComFunConfig';
import { prompt } from '../../core/prompt';
import { Text, type TextId } from '../../core/texts';
import { LegionData, CrusadeReward } from '../../legion/LegionData';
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
/** "{legion} was here. The city rests for" */
const CITY_RESTS_TEXT = 503073;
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
  const hasEnded = war.hasBegun && city && city.m_nState < CityState.DECLARED;
  if (hasEnded) return war.myType;
  return isCrusade(war) ? crusadeSide(city) : (city?.m_nMyType ?? war.myType);
}

/**
 * What the clock counts down to (`goal`: server time in seconds), and the name of the legion that leads the crusade.
 */
export function crusadePhase(city: CityCellData, now: number): { goal: number; text: TextId; legion?: string } {
  const start = city.getRecentTFTIme();
  const end = start ? LegionData.getTFBattleEndTime(start) : 0;
  const legion = legionName(city.getRecentTFLegionID());
  const isFighting = city.m_nState >= CityState.FOUGHT_FOR;
  if (isFighting) return { goal: end, text: FIGHTS_TEXT, legion };
  const isOver = now >= end;
  if (!start || isOver) return nextCrusade(city);
  if (now < start) return { goal: start, text: Text.ATTACKS_IN, legion };
  // The legion has won before the end of the crusade. The city rests until then.
  return { goal: end, text: CITY_RESTS_TEXT, legion };
}

/** What the clock shows when a crusade is over: the time until the next one. */
function nextCrusade(city: CityCellData): { goal: number; text: TextId; legion?: string } {
  const withPast = false;
  const legion = legionName(city.getRecentTFLegionID(withPast));
  return { goal: city.getRecentTFTIme(withPast), text: Text.ATTACKS_IN, legion };
}

const legionName = (legionId = 0): string | undefined => LegionData.getLegionSimpleInfo(legionId)?.strName;

/**
 * Whether the player can send groups to this side of a crusade. If not, a prompt tells him why. `ownSide`: `ATTACK` for
 * all members of the legion that leads the crusade.
 */
export function canJoinCrusade(cityId: number, city: CityCellData | null, side: Side, ownSide: Side): boolean {
  if (side === Side.DEFENCE) {
    prompt(NO_DEFENCE_TEXT);
    return false;
  }
  const reward = LegionData.getTfAwardState(city);
  if (reward === CrusadeReward.CLAIMABLE) {
    prompt(CLAIM_FIRST_TEXT);
    return false;
  }
  const hasAlreadyWon = reward === CrusadeReward.CLAIMED;
  const isLedByOwnLegion = ownSide === Side.ATTACK;
  if (hasAlreadyWon || !isLedByOwnLegion) {
    promptNextCrusade(cityId);
    return false;
  }
  return true;
}

/** Tells the player when the next crusade for the city begins. */
function promptNextCrusade(cityId: number): void {
  const next = LegionData.getNextTF(cityId, true);
  if (next) prompt(BEGINS_IN_TEXT, ComFunConfig.frameTime(next.startTime - CharData.time));
  else prompt(NONE_PLANNED_TEXT);
}
