import { propName } from '../../core/attr';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { showUnit } from './tacticParts';
import { HEROES, methodRow } from './tacticRows';
import { type Unit, bonusOnSite } from './siteUnits';
import { getAryProp } from './tacticGrants';

// The card of a hero or troop type that the player can put on a site (position) of a tactic.

const BONUS_TEXT = 212025;

/** Whether a unit's card has a button. */
export enum CardUse {
  CHOICE,
  COMPARISON,
}

export type UnitCard = UiOf<'Bag/tactic_unit'>;

/**
 * Shows a hero or troop type with the bonus and the attributes that it would give on this site (position for one unit)
 * of a tactic.
 */
export function showCandidate(card: UnitCard, site: number, unit: Unit): void {
  const row = methodRow(site);
  const type = Number(row?.type);
  const bonus = bonusOn(site, unit);
  const attributes = getAryProp(row?.prop ?? '', { basePercent: bonus });
  const list = card.getChild('lst_prop');
  list.itemRenderer = (index: number, item: UiOf<'Bag/unit_prop'>) => {
    const { name, type: kind, base } = attributes[index];
    item.getChild('title').text = `${propName(name, kind)}:`;
    item.getChild('text_num').text = base ? `+${base}` : '';
  };
  list.numItems = attributes.length;
  const table = type === HEROES ? TemplateReader.HERO : TemplateReader.ARMY;
  card.getChild('text_name').text = String(TemplateReader.getTemplateById<string>(table, unit.id)?.name ?? '');
  card.getChild('lbl_tips2').getChild('title').text = TemplateReader.getLanguageById2(BONUS_TEXT, bonus);
  showUnit(card.getChild('com_slot_hero'), type, unit);
}

/** Bonus in percent that a hero or troop type has on this site (position for one unit) of a tactic. */
export function bonusOn(site: number, unit: Unit): number {
  return bonusOnSite(site, unit, Number(methodRow(site)?.type)).basePercent;
}
