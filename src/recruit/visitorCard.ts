import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { splitPlaces } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';

const SOULS_TEXT = 702282;
const TOP_STAR = 10;

/** Pages of the controller `c_state`. The bar on a hero's card shows how many of his souls the player still needs. */
enum SoulBar {
  FOR_NEXT_STAR,
  FOR_NEW_HERO,
  HIDDEN,
}

type Card = UiOf<'Pub/inn_offer.com_hero'>;
type OwnHero = ReturnType<typeof HeroData.getHeroById>;
type HeroRow = RowOf<typeof TemplateReader.HERO>;

/** Shows a hero who visits the inn, and how many of his souls the player has and needs. */
export function showVisitor(card: Card, row: HeroRow, isLocked: boolean): void {
  const ownHero = HeroData.getHeroById(row.id);
  const { rank = 1, lv = 1, star = row.star } = ownHero ?? {};
  heroShowFromData({ id: row.id, rank, lv, star }, card);
  card.getChild('btn_lock').selected = isLocked;
  showSouls(card, row, ownHero);
}

/** Fills the card of a hero with his picture, grade, level, name, stars and job. */
function heroShowFromData(
  { id, rank, lv, star }: { id: number; rank: number; lv: number; star: number },
  card: Card,
): void {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id)!;
  // Colours are numbered one higher than grades.
  const quality = row.potential + 1;
  card.getChild('lod_quality_frame').url = ResConfig.getHeroHalfBgUrl(quality);
  card.getChild('lod_icon').url = ResConfig.getHeroHalfUrl(id);
  // The grade, as a text and as a picture.
  card.getChild('text_zi_zhi').text = ComFunConfig.zZTranslate(row.potential);
  ComFunConfig.getzZICON(card.getChild('lod_zi_zhi'), row.potential);
  card.getChild('text_lv').text = String(lv);
  card.getChild('text_name').text = ComFunConfig.withRank(row.name, rank);
  card.getChild('com_star').setPage('c_star', star);
  card.getChild('lod_job').url = ResConfig.getJobIconById(id);
  card.getChild('Com_army').visible = false;
}

/** Shows how many souls of a hero the player has and, unless the hero has the highest star, how many he needs. */
function showSouls(card: Card, row: HeroRow, ownHero: OwnHero): void {
  const souls = CharData.getResValue(row.needSoul);
  card.getChild('text_tip3').text = TemplateReader.getLanguageById(SOULS_TEXT, [souls]);
  const hasTopStar = !!ownHero && ownHero.star >= TOP_STAR;
  if (hasTopStar) {
    card.setPage('c_state', SoulBar.HIDDEN);
    return;
  }
  card.setPage('c_state', ownHero ? SoulBar.FOR_NEXT_STAR : SoulBar.FOR_NEW_HERO);
  const bar = card.getChild('bar_fragment');
  const starRow = TemplateReader.getHeroStarById(ownHero ? ownHero.star + 1 : row.star);
  if (starRow) {
    // "number,number,…": the needed souls for each grade, from the lowest one on.
    const neededByPotential = splitPlaces(ownHero ? starRow.count : starRow.active);
    bar.max = Number(neededByPotential[row.potential - GameDataConfig.AANDH_DEFUALT]);
  }
  bar.value = souls;
}
