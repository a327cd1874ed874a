import { GameDataConfig } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { CampData } from '../hero/troops/CampData';
import { CharData } from '../player/CharData';
import { ComHero } from '../ui/widgets/ComHero';
import { ComSlot } from '../ui/widgets/ComSlot';
import { isUnit, type Drawn, colorOf, isTroop } from './drawnReward';

export type Card = UiOf<'Pub/show_card'>;

/** `resType` of `ComHero` with half of the hero's body, as in the tavern. */
const HALF_BODY = 11;

/** Colour of the grade SS. From this grade on, light breaks out of the back of a card before the card turns. */
const COLOR_WITH_LIGHT = GameDataConfig.HERO_QUALITY_SSS;
/** A hero with at least so many stars gets no arrow when the player can raise him to the next one. */
const STARS_WITHOUT_ARROW = 5;

/** Pages of the controller `c_type` of a card. */
enum CardKind {
  UNIT,
  ITEM,
}

/** Pages of the controller `c_state` of a card with souls: an arrow shows what the player can do with them. */
enum SoulArrow {
  NONE,
  NEXT_STAR,
  NEW_HERO,
}

/** Values of `type` of `ComHero`. */
enum Portrait {
  HERO = 1,
  TROOP = 3,
}

/** Fills the card of a reward with its picture and name, and gives its light the colour of the reward's grade. */
export function fillCard(card: Card, drawn: Drawn): void {
  card.setPage('c_state', SoulArrow.NONE);
  if (drawn.itemType === GameDataConfig.COST_TYPE_ITEM) fillItemCard(card, drawn);
  else fillUnitCard(card, drawn);
}

/** Fills the card of a drawn item: its picture and name in the colours of its quality. */
function fillItemCard(card: Card, { itemType, itemId, itemNum }: Drawn): void {
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)!;
  card.setPage('c_type', CardKind.ITEM);
  setLight(card, row.quality);
  card.getChild('lod_bg').url = ResConfig.getInnHeroHalfBgUrl(row.quality);
  card.getChild('lod_frame').url = ResConfig.getInnHeroIconFrameUrl(row.quality);
  ComSlot.createEx(card.getChild('btn_item'), { type: itemType, itemID: itemId, itemValue: itemNum });
  card.getChild('text_itemname').text = row.name;
  showSouls(card, row);
}

/** Fills the card of a hero or troop type. If the player owns it, the card shows its present state. */
function fillUnitCard(card: Card, drawn: Drawn): void {
  const { itemId } = drawn;
  const uid = isTroop(drawn) ? CampData.inst.getCamp(itemId)?.uid : HeroData.getHeroById(itemId)?.uid;
  ComHero.create({
    type: isTroop(drawn) ? Portrait.TROOP : Portrait.HERO,
    com: card,
    resType: HALF_BODY,
    isUseDefaultPotential: true,
    isShowArmy: 0,
    ...(Number(uid) > 0 ? { heroUID: uid as number } : { heroID: itemId }),
  });
  card.setPage('c_type', CardKind.UNIT);
  const color = colorOf(drawn);
  setLight(card, color);
  card.getChild('text_name').color = ResConfig.getTxtQulityColor(color);
}

function setLight(card: Card, quality: number): void {
  const light = card.getChild('lod_light');
  light.url = `ui://Pub/img_tx${quality}`;
  light.color = ResConfig.getTxtQulityColor(quality);
}

/**
 * Shows how many of a hero's souls the player has and how many he needs: for the next star, or to get a hero that he
 * does not have. Other items have no such bar.
 */
function showSouls(card: Card, item: RowOf<typeof TemplateReader.ITEM>): void {
  const bar = card.getChild('com_bar');
  const isSoul = item.type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT;
  bar.visible = isSoul;
  if (!isSoul) return;

  // The column `data` of a soul begins with the id of its hero.
  const heroId = Number(item.data.split(':')[0]);
  const hero = HeroData.getHeroById(heroId);
  const hasTopStar = !!hero && hero.star >= GameDataConfig.HERO_STAR;
  if (hasTopStar) {
    bar.max = 1;
    bar.value = 1;
    bar.getChild('title').text = 'MAX';
    return;
  }

  const owned = CharData.getResValue(item.id);
  const needed = HeroData.getHeroUpSoulNum(heroId, !!hero);
  bar.max = needed;
  bar.value = owned;
  bar.getChild('title').text = `${owned}/${needed}`;
  if (owned < needed) return;

  const canGetHero = !hero;
  const showsNextStar = !!hero && hero.star < STARS_WITHOUT_ARROW;
  if (canGetHero) card.setPage('c_state', SoulArrow.NEW_HERO);
  else if (showsNextStar) card.setPage('c_state', SoulArrow.NEXT_STAR);
}

interface TurningSteps {
  /** Called when the card begins to turn. */
  turns(): void;
  showsFace(): void;
  ends(): void;
}

/** Shows the back of a card, which then turns. Light breaks out of a precious card before that. */
export function turnUp(card: Card, drawn: Drawn, steps: TurningSteps): void {
  const isPrecious = isUnit(drawn) && colorOf(drawn) >= COLOR_WITH_LIGHT;
  const turn = () => {
    const animation = card.getTransition('ani_show');
    animation.setHook('card', Callback.of(null, steps.showsFace));
    animation.play(Callback.of(null, steps.ends));
    steps.turns();
    if (isPrecious) card.getTransition('ani_fade').play();
  };
  card.visible = true;
  if (isPrecious) card.getTransition('ani_light').play(Callback.of(null, turn));
  else turn();
}

/** Hides a card and ends its animations. */
export function hideCard(card: Card): void {
  card.visible = false;
  for (const animation of ['ani_light', 'ani_show', 'ani_fade'] as const) card.getTransition(animation).stop();
  // The window may have been closed while the card still showed its back.
  for (const name of ['back', 'glare', 'beams'] as const) card.getChild(name).alpha = 0;
}

/** Gives each of two cards the place and the size of the other. */
export function swapPlaces(one: Card, other: Card): void {
  const [{ x, y, width, height }, { x: otherX, y: otherY, width: otherWidth, height: otherHeight }] = [one, other];
  one.setSize(otherWidth, otherHeight);
  one.setXY(otherX, otherY);
  other.setSize(width, height);
  other.setXY(x, y);
}
