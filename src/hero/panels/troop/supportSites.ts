import { GameDataConfig } from '../../../core/GameDataConfig';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { nextSupportSite, supportRow } from '../../troops/troopRules';
import { FOR_TROOPS, siteBonus, siteRow } from '../shared/support';

// The sites (steps) of a support: an upgrade of a troop type with rows of six sites each.

export const ROWS = GameDataConfig.ARMY_TALENT_SITE;
/** Places of the sites in a row. */
export const PLACES = [0, 1, 2, 3, 4, 5] as const;
export type Place = (typeof PLACES)[number];
export const LAST_PLACE = GameDataConfig.ARMY_ADD_MAXSITE - 1;

type SiteRow = NonNullable<ReturnType<typeof siteRow>>;

/**
 * The sites (steps) that are still to be activated in the current row of a support, which is an upgrade of a troop
 * type. Empty after the last site of the support.
 */
export function sitesLeftInRow(job: number, support: number, lastActiveSite: number): SiteRow[] {
  const remainingSites: SiteRow[] = [];
  let site = nextSupportSite(job, support, lastActiveSite);
  const row = supportRow(site);
  while (siteRow(site) && supportRow(site) === row) {
    remainingSites.push(siteRow(site)!);
    site = nextSupportSite(job, support, site);
  }
  return remainingSites;
}

/** Costs of a site, silver first. */
export function costsOf(site: { cost: string } | undefined): string[] {
  const costs = splitList(site?.cost);
  const isSilver = (cost: string) => Number(cost.split(':')[1]) === GameDataConfig.RESOURCE_ID_SILVER;
  return [...costs.filter(isSilver), ...costs.filter((cost) => !isSilver(cost))];
}

/**
 * Draws the site (step of an upgrade for troops) at a place of its row, with what it gives, and the line that leads to
 * the next place.
 */
export function drawSite(
  view: UiOf<'Hero3/win_addition_infor'>,
  place: Place,
  site: number,
  { troop, isActive }: { troop: ArmyClassData; isActive: boolean },
): void {
  const button = view.getChild(`btn_talent${place}`);
  // Page 1 dims the site.
  button.setPage('IsActivation', !isActive);
  button.getChild('ani_active').visible = false;
  if (place < LAST_PLACE) view.getChild(`lod_line${place as 0}`).setPage('c_line', !isActive);

  const siteData = siteRow(site);
  if (!siteData) return;
  // A site strengthens the troops or the hero who leads them.
  const isForTroops = siteData.type === FOR_TROOPS;
  const heroIcon = button.getChild('com_skill');
  button.getChild('text_add').text = siteBonus(troop, siteData);
  button.getChild('lod_icon').url = isForTroops ? `${ResConfig.UI_CAMPTALENT}${siteData.icon}.png` : '';
  heroIcon.visible = !isForTroops;
  heroIcon.getChild('lod_skill').url = isForTroops ? '' : ResConfig.getHeroSkillUrl(siteData.icon);
}
