import { CardState, type PictureRow, levelOf, stateOf } from '../../pictures/pictureCards';
import { PictureKind } from '../../pictures/pictureRules';
import { ResConfig } from '../../../core/ResConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';

// The card of a hero or troop type in the picture book.

/** Tints that let the picture of a unit whom the player cannot collect look like a shadow. */
const SHADOW = '#4c4550';
const BRIGHT = '#ffffff';
const DARK_GROUND_ALPHA = 0.45;

export type Card = UiOf<'Picture/card'>;

/**
 * Draws the card of a hero or troop type. Until the player has collected the card, its picture is grey, and only a
 * shadow while he cannot collect it.
 */
export function drawCard(kind: PictureKind, { id, name, potential, quality }: PictureRow, card: Card): void {
  const level = levelOf(kind, id);
  const isCollected = level !== undefined;
  const state = stateOf(kind, id);
  const isOutOfReach = !isCollected && state === CardState.NO_ACTION;
  const picture = card.getChild('com_ani').getChild('lod_army');
  picture.url = kind === PictureKind.HERO ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
  picture.grayed = !isCollected;
  picture.color = isOutOfReach ? SHADOW : BRIGHT;
  // Colours are numbered one higher than grades.
  const color = Number(kind === PictureKind.HERO ? potential : quality) + 1;
  const ground = card.getChild('lod_bg');
  ground.url = ResConfig.getInnHeroHalfBgUrl(color);
  ground.alpha = isOutOfReach ? DARK_GROUND_ALPHA : 1;
  card.getChild('lod_frame').url = ResConfig.getInnHeroIconFrameUrl(color);
  card.getChild('text_name').text = name;
  card.getChild('com_star').visible = isCollected;
  card.getChild('com_star').setPage('c_star', level ?? 0);
  card.setPage('c_jh', state);
}
