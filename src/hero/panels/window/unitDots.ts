import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import type { UnitState, Mode, Unit } from './unitList';

// Red dots at the icons and buttons of the hero and troop window.

/** Tabs that also show red dots for heroes who are not among the five strongest. */
const ALWAYS_MARKED_TABS: readonly number[] = [
  FunctionManageIdx.HERO_ASCEND_STAR,
  FunctionManageIdx.HERO_ENTANGLEMENT,
  FunctionManageIdx.HERO_PHANTOM,
];

/** Whether any page of the hero has a red dot that counts for his icon. */
function specailIconRed(hero: HeroDataClass): boolean {
  const strong = HeroData.isBestFive(hero.id);
  return HeroData.btnSelectVis(hero).some(
    (tab) => (strong || ALWAYS_MARKED_TABS.includes(tab)) && HeroData.HeroGetRed(tab, hero),
  );
}

/** Whether the hero's troops can be improved. */
export function canImproveTroops(hero: HeroDataClass): boolean {
  if (!hero.itArmy || !HeroLogic.isArmyBelongForce(hero.itArmy)) return false;
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS) && !HeroData.isBestFive(hero.id)) return false;
  const troop = CampData.inst.getCamp(hero.itArmy);
  return !!troop && CampData.inst.showRedorNot(troop);
}

/** Whether the hero is one of the five strongest and has neither a task nor troops, although there are free troops. */
export const needsTroops = (hero: HeroDataClass): boolean =>
  HeroLogic.isBelongForce(hero.id) &&
  HeroData.isBestFive(hero.id) &&
  !hero.heroState &&
  HeroData.HeroIsHaveArmy(hero.id);

export function getIconRed(hero: HeroDataClass): boolean {
  const strong = HeroData.isBestFive(hero.id);
  if ((strong && HeroData.getCanStarUP(hero)) || HeroData.isShowQualityRedDot(hero)) return true;
  return needsTroops(hero) || (HeroLogic.isBelongForce(hero.id) && (canImproveTroops(hero) || specailIconRed(hero)));
}

const troopHasRedDot = (troop: ArmyClassData) =>
  HeroLogic.isArmyBelongForce(troop.id) && CampData.inst.showRedorNot(troop);

/** Whether the icon of a unit shows a red dot. Units ready to be activated always have one. */
export function unitHasRedDot(mode: Mode, unit: Unit, state: UnitState): boolean {
  if (state !== 'owned') return state === 'ready';
  return mode === 'hero' ? getIconRed(unit as HeroDataClass) : troopHasRedDot(unit as ArmyClassData);
}
