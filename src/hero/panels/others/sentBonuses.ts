import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { withTerritory } from '../../../home/rules';

// The server sends some bonuses of other players in forms of their own. These functions convert them to the form of all
// other bonuses: "name_share_value_type".

/** Type of attributes that help all heroes and troops. */
const ALL_UNITS = '530001000';

/** Converts a bonus "name:value" of the picture book, which calls health "hp" instead of "maxhp". */
export function bookBonus(entry: string): string {
  const [name, value] = entry.split(':');
  return `${name === 'hp' ? 'maxhp' : name}_0_${value}_${ALL_UNITS}`;
}

/**
 * Attributes that the prosperity of a player's city gives. `text` has the form "territory level,prosperity level". The
 * territory level increases the attributes of the prosperity level.
 */
export function prosperityBonuses(text: string): { level: string; props: string[] } {
  const [territoryLevel, level] = text.split(',');
  const territoryRow = TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find(
    ({ lv }) => lv === Number(territoryLevel),
  );
  const increaseRate = territoryRow?.rate ?? 0;
  const increase = (value: string) => withTerritory(Number(value), increaseRate);
  const prosperityRow = TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level);
  // "name_share_value_type,…"
  const props = splitList(prosperityRow?.prop).map((prop) => {
    const [name, share, flat, ...type] = prop.split('_');
    return [name, increase(share), increase(flat), ...type].join('_');
  });
  return { level, props };
}
