import { num } from '../../core/num';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../../hero/heroes/HeroData';
import { MarchingClass } from '../marches/MarchingClass';
import type { Reply } from '../../proto/Proto';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';

/** Pages of the controller `teamstatus` in the row of a hero. */
enum Condition {
  ALIVE = 0,
  DEFEATED = 4,
}

/** Draws the portrait of a hero with his health, level, stars and quality. */
export function drawHero(
  row: UiOf<'Resource/march_hero'>,
  hero: MarchingClass['heroSInfo'][number],
  requestedDetails: Reply<'ProtoGroups_GroupsGetHeroInfoReq'> | null,
): void {
  row.setPage('teamstatus', hero.heroHpPer > 0 ? Condition.ALIVE : Condition.DEFEATED);
  row.getChild('bar_HP').value = hero.heroHpPer;
  // Until the details of the heroes arrive, the values of the march's record are shown.
  const details = requestedDetails?.heroInfos.find(({ heroUid }) => num(heroUid) === hero.uid);
  const { star, lv, quality } = details ?? hero;
  row.getChild('com_star').setPage('c_star', star);
  row.getChild('text_num').text = `Lv.${lv}`;
  row.getChild('lod_head').url = ResConfig.getHeroHeadUrl(hero.id);
  row.getChild('lod_countrysign_mark').url = countryOf(hero.id);
  row.getChild('lod_bg').url = ComSlot.ICON_BG[quality + 1] ?? ComSlot.ICON_BG[1];
  if (quality) ComFunConfig.getzZICON(row.getChild('lod_quality'), quality);
}

const countryOf = (hero: number): string =>
  HeroData.getCountry(TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.country ?? 0, true).url;
