import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import { type TacticalInfo } from './TacticalData';
import { tacticOf } from './tacticRules';
import { HEROES, methodRow } from './tacticRows';

/**
 * A unit on a site (position for one unit) of a tactic: the player's own record, or the data that the server sends
 * about another player's unit.
 */
interface Shown {
  id: number;
  lv: number;
  star: number;
  rank?: number;
  potential?: number;
}

export function tacticName(site: number): string {
  return methodRow(tacticOf(site))?.name ?? '';
}

/** Shows a hero or troop type in a slot, with level, stars and rank. */
export function showUnit(
  slot: UiOf<'Common/Com_Slot_Default'>,
  type: number,
  { id, lv, star, rank, potential }: Shown,
): ComSlot | undefined {
  const kind = type === HEROES ? GameDataConfig.COST_TYPE_HERO : GameDataConfig.COST_TYPE_ARMY;
  return ComSlot.createEx(slot, {
    type: kind,
    itemID: id,
    itemValue: lv,
    star,
    heroRank: rank,
    potential: type === HEROES ? potential : 0,
    isClick: false,
  });
}

export function showSkill(slot: UiOf<'Common/Com_Slot_Default'>, skill: number, level: number): void {
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_SKILL}:${skill}:${level}`)?.setOnClick(false);
}

export function skillText(skill: number, level: number): string {
  return HeroData.getSkillCommonDesc(skill, level);
}

export function uidAt(record: TacticalInfo | undefined, site: number): number {
  return num(record?.siteInfos[site]?.uid);
}
