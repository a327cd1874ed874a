import { ComFunConfig } from '../../core/ComFunConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { unitIdOf } from './featuredUnits';
import type { GiftRow } from './GiftShowcase';

// Texts beside the pictures that advertise a gift. The column `ui_text` has the form
// "name:kind:argument:text,title:kind:argument:text;…", with ";" between the pages. Something is inserted into each
// text: "name:2:pub:{s1}" is the name of the hero whom the tavern shows.

/** What is inserted into a text. */
enum Inserted {
  AMOUNT = '1',
  HERO_NAME = '2',
  TROOP_NAME = '3',
  BEAST_NAME = '4',
  ITEM_NAME = '5',
}

/** Hero and troop type that the tavern shows. */
interface Featured {
  hero: number;
  troop: number;
}

/** Name and title on a page, and the grade if one of them names a hero or troop type; 0 for none. */
export function textsOfPage(gift: GiftRow, page: number, featured: Featured) {
  const texts = { name: '', title: '', grade: 0 };
  // "name:kind:argument:text,title:kind:argument:text;…", with ";" between the pages.
  const pages = splitList(gift.ui_text, ';');
  for (const entry of splitList(pages[Math.min(page, pages.length - 1)])) {
    const [target, kind, argument, text] = entry.split(':');
    const [value, grade] = insertedValue(kind, argument, gift, featured);
    texts.grade = grade || texts.grade;
    const isUnitUnknown = value === null;
    if (target === 'name' || target === 'title') texts[target] = isUnitUnknown ? '' : ComFunConfig.formate(text, value);
  }
  return texts;
}

/**
 * Value to insert into a text, and the grade if the value is the name of a hero or troop type. Null if the tables lack
 * that hero or troop type: the whole text is then left out.
 */
function insertedValue(
  kind: string,
  argument: string,
  gift: GiftRow,
  featured: Featured,
): [value: string | null, grade?: number] {
  const T = TemplateReader;
  switch (kind) {
    case Inserted.AMOUNT:
      return [gift.zlup ?? ''];
    case Inserted.HERO_NAME: {
      const hero = T.getTemplateById(T.HERO, unitIdOf(argument, featured.hero));
      return [hero?.name ?? null, hero?.potential];
    }
    case Inserted.TROOP_NAME: {
      const troop = T.getTemplateById(T.ARMY, unitIdOf(argument, featured.troop));
      return [troop?.name ?? null, troop?.quality];
    }
    case Inserted.BEAST_NAME:
      return [T.getTemplateById(T.HORSE, argument)?.name ?? ''];
    case Inserted.ITEM_NAME:
      return [itemRow(argument)?.name ?? ''];
    default:
      return [''];
  }
}
