import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { type Defender } from './teams';

/** Pages of the controller `is_show`, for each hero of the defending teams. */
enum HeroLook {
  SHOWN,
  UNKNOWN = 3,
}

/**
 * Draws a hero of a defending team. Of a hidden hero, only a question mark is visible. `health` has the health of wounded
 * defenders, by the `key` of the hero.
 */
export function drawDefender(
  hero: Defender,
  slot: UiOf<'WolrdMap/office_hero'>,
  isHidden: boolean,
  health: ReadonlyMap<number, number>,
): void {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, hero.heroId);
  slot.setPage('is_show', isHidden ? HeroLook.UNKNOWN : HeroLook.SHOWN);
  const hasFallen = health.get(hero.key) === 0;
  slot.setPage('c_dead', !isHidden && hasFallen);
  slot.getChild('text_num').text = String(hero.lv);
  slot.getChild('com_star').setPage('c_star', hero.star);
  slot.getChild('com_star').getChild('title').text = String(hero.star);
  slot.getChild('lod_head').url = isHidden ? '' : ResConfig.getHeroHeadUrl(hero.heroId);
  const quality = hero.heroQuality || row?.potential || 0;
  slot.getChild('lod_bg').url = ComSlot.ICON_BG[isHidden ? 0 : quality + 1];
  slot.getChild('lod_country').url = HeroData.getCountry(row?.country ?? 0, true).icon;
}
