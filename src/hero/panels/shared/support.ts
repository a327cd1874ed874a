import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { type Prop, readProps } from '../../../core/readProps';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiList } from '../../../engine/ui/UiList';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';

const STAR_TEXT = 212049;
const NO_STAR_TEXT = 212048;
const SUPPORT_STAR_TEXT = 708003;

/**
 * Value of `type` for support sites (upgrade steps of a troop type) that strengthen the troops. Other sites strengthen
 * the hero who leads them.
 */
export const FOR_TROOPS = 1;
/** Value of `type` for the last support site of a row, which strengthens the hero who leads the troops. */
export const FOR_HERO = 2;

type SiteRow = RowOf<typeof TemplateReader.ARMY_ADDITION>;

export const siteRow = (site: number): SiteRow | undefined =>
  TemplateReader.getTemplateById(TemplateReader.ARMY_ADDITION, site);

export const factorOf = (troop: ArmyClassData): number => CampData.inst.getAddPer()[troop.quality] ?? 1;

/** Text such as "12.5%" for a share in ten-thousandths. `factor` depends on the quality of the troops. */
export const sharePercent = (share: number, factor: number): string =>
  `${Math.abs((factor * share) / 100).toFixed(1)}%`;

export const flatBonus = (troop: ArmyClassData, key: string, value: number): number =>
  Math.floor(CampData.inst.getzz(key, troop) * value);

/**
 * Text such as "Attack +12" for a site that strengthens the troops, "Hero attack +1.5%" for one that strengthens him.
 */
export function siteBonus(troop: ArmyClassData, { type, prop }: SiteRow, factor = factorOf(troop)): string {
  const [{ key, share, flat }] = readProps(prop);
  const name = HeroData.getLgIDbyNameText(key);
  return type === FOR_TROOPS
    ? `${name} +${flatBonus(troop, key, flat)}`
    : `${TemplateReader.getLanguageById(Text.HERO)}${name} +${sharePercent(share, factor)}`;
}

export function supportStarText(troop: ArmyClassData): string {
  const star = CampData.inst.getCampTalentStar(troop);
  return star ? TemplateReader.getLanguageById(SUPPORT_STAR_TEXT, star) : TemplateReader.getLanguageById(NO_STAR_TEXT);
}

/**
 * Attributes that troops of a job get at a support star. The star is the number of rows that are complete in all four
 * supports.
 */
export function starBonuses(job: number, supportStar: number): Prop[] {
  return readProps(
    TemplateReader.getTemplateArray(TemplateReader.ARMY_ADDITIONGM).filter((row) => row.job === job)[supportStar]?.prop,
  );
}

/**
 * Opens the window that explains one of the four supports (upgrades) of a troop type: number `support`, counted from 1.
 * `heroMatch`: how well the hero who leads the troops suits them, in percent.
 */
export function explainSupport(
  troop: ArmyClassData,
  support: number,
  { star, heroMatch }: { star: number; heroMatch: number },
): void {
  openPanel(PanelManageIdx.CAMP_SUP_TIPS, {
    talentRoot: support,
    armyData: troop,
    pipeiNum: heroMatch,
    star,
    addPerQua: factorOf(troop),
  });
}

const { ARMY_TALENT_SITE: ROWS_OF_SUPPORT, ARMY_ADD_MAXSITE: SITES_OF_ROW } = GameDataConfig;

/**
 * Lists what each star of a support (an upgrade of a troop type) gives to the hero who leads the troops. A star comes
 * with the last site (step) of a row. Stars up to `reachedSite` are highlighted.
 */
export function showHeroBonuses(
  list: UiList,
  troop: ArmyClassData,
  support: number,
  reachedSite: number,
  qualityFactor: number,
  onDrawn?: (line: UiOf<'Hero3/support_step'>, site: number) => void,
): void {
  list.itemRenderer = (starIndex: number, line: UiOf<'Hero3/support_step'>) => {
    const lastSiteOfRow = CampData.inst.getSiteID(troop, starIndex, support, SITES_OF_ROW);
    const siteData = siteRow(lastSiteOfRow);
    const hasHeroBonus = !!siteData && siteData.type !== FOR_TROOPS;
    line.visible = hasHeroBonus;
    if (!hasHeroBonus) return;
    line.getChild('text_star').text = TemplateReader.getLanguageById(STAR_TEXT, starIndex + 1);
    line.getChild('text_num').text = siteBonus(troop, siteData, qualityFactor);
    line.setPage('c_get', lastSiteOfRow <= reachedSite);
    onDrawn?.(line, lastSiteOfRow);
  };
  list.numItems = ROWS_OF_SUPPORT;
}
