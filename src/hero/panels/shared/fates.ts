import { GameDataConfig } from '../../../core/GameDataConfig';
import { readProps, type Prop } from '../../../core/readProps';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';

const GAIN_COLOR = '#54FFA0';

/** A bond between heroes. Levels start at 1; level 0 means that the bond is not active. */
export interface Fate {
  id: number;
  name: string;
  heroes: number[];
  /** Cost of the next level, by current level. */
  costs: string[];
  /** Attributes of each level. */
  props: string[];
  skills: number[];
}

/** Reads a bond from its table row. Costs and attributes are separated by "|", one entry for each level. */
export function fateOf(id: number | string): Fate | undefined {
  const row = TemplateReader.getTemplateById(TemplateReader.HEROYUAN, id);
  if (!row) return undefined;
  return {
    id: row.id,
    name: row.name,
    heroes: splitList(row.heroStr).map(Number),
    costs: (row.cost ?? '').split('|'),
    props: (row.prop ?? '').split('|').filter(Boolean),
    skills: splitList(row.sk).map(Number),
  };
}

/** Ids of the other heroes of a bond. */
export function companions({ heroes }: Fate, heroId: number): number[] {
  return heroes.filter((id) => id !== heroId);
}

export function skillDesc(skill: number | string | undefined): string {
  return Number(skill) && TemplateReader.getTemplateById(TemplateReader.SKILL, Number(skill))
    ? HeroData.getSkillDesc(Number(skill), 1)
    : '';
}

/**
 * Text such as "Attack +5%+10": what a bond adds to an attribute. With `before`, the values of the previous level, the
 * increase of each number follows in colour: "Attack +5%(+1%)+10(+2)".
 */
export function propLine({ key, share, flat }: Prop, before?: Prop): string {
  // The fixed value of some attributes, such as the damage bonus, is a percentage too.
  const isPercentage = !!HeroData.newPropByPercent[key];
  const bonuses: string[] = [];
  if (share) bonuses.push(bonusText(share, before?.share, true));
  if (flat || isPercentage) bonuses.push(bonusText(flat, before?.flat, isPercentage));
  return `${TemplateReader.getPropertyToName(key)} +${bonuses.join('+')}`;
}

/** Text such as "5%(+1%)". Percentages are stored in ten-thousandths. */
function bonusText(value: number, valueBefore: number | undefined, isPercentage: boolean): string {
  const [factor, unit] = isPercentage ? [100, '%'] : [1, ''];
  const gain = valueBefore === undefined ? 0 : (value - valueBefore) / factor;
  const gainText = gain ? `[color=${GAIN_COLOR}](+${gain}${unit})[/color]` : '';
  return `${value / factor}${unit}${gainText}`;
}

export function propLines(props: string | undefined): string[] {
  return readProps(props).map((prop) => propLine(prop));
}

/** Shows a hero with the level and star that he has; grey if the player does not own him. */
export function showOwnHero(slot: UiComponent, id: number, isClick = false): void {
  const hero = HeroData.getHeroAttributes(id);
  ComSlot.createEx(slot, {
    type: GameDataConfig.COST_TYPE_HERO,
    itemID: id,
    itemValue: hero?.lv ?? 0,
    star: hero?.star ?? 0,
    isClick,
  })
    ?.setGray(!hero)
    .showAcquired(!!hero);
}

/** Lists the other heroes of a bond. A tap shows a hero's details. */
export function showCompanions(list: UiList, fate: Fate, heroId: number): void {
  const others = companions(fate, heroId);
  list.itemRenderer = (index, slot) => showOwnHero(slot as UiComponent, others[index], true);
  list.numItems = others.length;
}
