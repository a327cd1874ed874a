import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

const HERO_SKIN = 4;
const ARMY_SKIN = 13;
const ANY_HERO_SKIN = 1;

/**
 * The phantom cards that a hero or troop type wears. Each of its slots for cards has the form "slot,open,card,skin".
 */
export function wornCards(places: readonly string[]): object[] {
  return places.flatMap((place) => {
    const [, open, card] = place.split(',');
    const worn = open === 'true' && Number(card) > 0 ? CharData.getPhantomCardsByuid(Number(card)) : null;
    return worn ? [worn] : [];
  });
}

/**
 * Id of the animation with which a phantom card replaces the usual one: the id of the card's skin. 0 if the table lacks
 * the skin.
 */
export const phantomFigure = ({ heroSkinId }: { heroSkinId: number | bigint }): number =>
  TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, num(heroSkinId))?.id ?? 0;

/** Whether an open slot has no phantom card. */
export function hasFreePlace({ phantomInfo }: { phantomInfo: readonly string[] }): boolean {
  return phantomInfo.some((place) => place.split(',')[1] === 'true' && Number(place.split(',')[2]) === 0);
}

/** Whether the player has a phantom card that suits the unit and that no other unit uses. */
export function hasFreeCard(unit: { id: number; potential: number }, kind: 'hero' | 'army'): boolean {
  const wanted = kind === 'hero' ? [HERO_SKIN, ANY_HERO_SKIN] : [ARMY_SKIN];
  const { BanLogic } = ManageBasis.classes;
  return CharData.m_phantomCards.some((card) => {
    const skin =
      num(card.bindUid) === 0
        ? TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, num(card.heroSkinId))
        : undefined;
    if (!skin || !wanted.includes(Number(skin.mod.split(':')[0]))) return false;
    return !skin.limited || new BanLogic(skin.limited).banIsOk(unit, kind === 'hero' ? 1 : 2);
  });
}
