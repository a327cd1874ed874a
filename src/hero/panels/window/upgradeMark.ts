import { GameDataConfig } from '../../../core/GameDataConfig';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import type { UnitIcon } from './unitIcon';

// The blinking mark on the icon of a hero or troop type: the most important upgrade that the unit can get now.

/** Pages of the controller "c_star". */
export enum Upgrade {
  NOT_OWNED,
  NONE,
  STAR,
  AWAKENING,
  SECOND_JOB,
  QUALITY,
}

/** Only the player's five strongest heroes announce other upgrades than ordinary stars. */
export function heroUpgrade(hero: HeroDataClass): Upgrade {
  const isStrong = HeroData.isBestFive(hero.id);
  const hasOrdinaryStar = hero.star < GameDataConfig.HERO_WITHOUT_UPSKILL;
  if (!isStrong) return hasOrdinaryStar && HeroData.getCanStarUP(hero) ? Upgrade.STAR : Upgrade.NONE;
  if (HeroData.isQualityLevelUp(hero)) return Upgrade.QUALITY;
  if (HeroData.getCanStarUP(hero)) return hasOrdinaryStar ? Upgrade.STAR : Upgrade.AWAKENING;
  return HeroData.isTranfer(hero) ? Upgrade.SECOND_JOB : Upgrade.NONE;
}

export function troopUpgrade(troop: ArmyClassData): Upgrade {
  if (!CampData.inst.getRedPoiforStar(troop.star, troop)) return Upgrade.NONE;
  return troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL ? Upgrade.STAR : Upgrade.AWAKENING;
}

/** Shows the mark of an upgrade on an icon, and lets it blink. */
export function showUpgradeMark(icon: UnitIcon, upgrade: Upgrade): void {
  icon.setPage('c_star', upgrade);
  const animation = animationOf(upgrade);
  for (const name of ['star', 'ani_qualityup'] as const) if (name !== animation) icon.getTransition(name).stop(false);
  // Don't start the running animation again: the blinking star would jump.
  if (animation && icon.getTransition(animation).playing) return;
  icon.getChild('star').alpha = 1;
  if (animation) icon.getTransition(animation).repeat();
}

function animationOf(upgrade: Upgrade): 'star' | 'ani_qualityup' | null {
  if (upgrade === Upgrade.NOT_OWNED || upgrade === Upgrade.NONE) return null;
  return upgrade === Upgrade.QUALITY ? 'ani_qualityup' : 'star';
}
