import { canPay } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { ArmyClassData, ArmyRow } from './ArmyClassData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { finishedRows, matchOf, nextSupportSite, SUPPORT_ROOTS, supportSite } from './troopRules';

const LAST_SUPPORT_ROW = 4;

/** Star from which a troop type has support. */
export function supportStar(): number {
  return numberSetting(Setting.SUPPORT_STAR);
}

/** Whether the player can pay for the next step of any of the four supports of a troop type. */
export function isCanSup(troop: ArmyClassData): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP_SUP) || troop.star < supportStar()) return false;
  return SUPPORT_ROOTS.some((root) => {
    const nextStep = nextSupportSite(troop.job, root, troop.talentSite[root]);
    const lastStep = getCalculateSiteID(troop, root, LAST_SUPPORT_ROW, GameDataConfig.ARMY_ADD_MAXSITE);
    const cost = TemplateReader.getTemplateById(TemplateReader.ARMY_ADDITION, nextStep)?.cost;
    return nextStep !== lastStep && canPay(cost);
  });
}

/** Id of a support step. `star` is its row and `level` its number in this row. */
export function getCalculateSiteID(
  troop: Pick<ArmyClassData, 'job'>,
  root: number,
  star: number,
  level: number,
): number {
  return supportSite(troop.job, root, star, level);
}

export function getSiteID(troop: Pick<ArmyClassData, 'job'>, star: number, root: number, level: number): number {
  return supportSite(troop.job, root, star, level);
}

/** Number of complete rows in a support (upgrade of a troop type) whose last activated step has the id `site`. */
export function getRealStar(site: number | undefined, _troop?: ArmyClassData, _root?: number): number {
  return finishedRows(site);
}

/** Support star of a troop type: the number of rows that are complete in all four supports. */
export function getCampTalentStar(troop: ArmyClassData): number {
  return Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(troop.talentSite[root])));
}

/** Returns `root`, the number of a support, if none of the other supports has fewer complete rows, else 0. */
export function getCampTalentStarSite(troop: ArmyClassData, root: number): number {
  return finishedRows(troop.talentSite[root]) === getCampTalentStar(troop) ? root : 0;
}

export function getIsSupOpen(): boolean {
  return isOpen(FunctionManageIdx.HOME_CAMP_SUP);
}

/** How well a hero suits a troop type, in percent. */
export function getPipei(row: Partial<ArmyRow>, hero: Pick<HeroDataClass, 'id' | 'job' | 'country'>): number {
  const sex = Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.sex);
  return matchOf(row.addition ?? '', { ...hero, sex });
}
