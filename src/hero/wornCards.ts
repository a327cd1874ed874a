import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { SkinKind } from '../core/SkinKind';

/** Kinds of units in the rules that `BanLogic` checks. */
const HERO = 1;
const TROOP = 2;

/** Reads a slot for phantom cards, "slot,open,card,skin". An empty slot has the card 0. */
function readSlot(text: string): { isOpen: boolean; cardUid: number } {
  const [, open, card] = text.split(',');
  return { isOpen: open === 'true', cardUid: Number(card) };
}

/** The phantom cards that a hero or troop type wears in its `slots`. */
export function wornCards(slots: readonly string[]): object[] {
  return slots.flatMap((slot) => {
    const { isOpen, cardUid } = readSlot(slot);
    const card = isOpen && cardUid > 0 ? CharData.getPhantomCardsByuid(cardUid) : null;
    return card ? [card] : [];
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
  return phantomInfo.map(readSlot).some(({ isOpen, cardUid }) => isOpen && cardUid === 0);
}

/** Whether the player has a phantom card that suits the unit and that no other unit uses. */
export function hasFreeCard(unit: { id: number; potential: number }, kind: 'hero' | 'army'): boolean {
  const isHero = kind === 'hero';
  const suitableSkins = isHero ? [SkinKind.HERO, SkinKind.ANY_HERO] : [SkinKind.TROOP];
  const { BanLogic } = ManageBasis.classes;
  return CharData.m_phantomCards.some((card) => {
    const isWorn = num(card.bindUid) !== 0;
    const skin = isWorn ? undefined : TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, num(card.heroSkinId));
    if (!skin) return false;
    // "kind:id", with the hero or troop type that the skin shows.
    const skinKind = Number(skin.mod.split(':')[0]);
    if (!suitableSkins.includes(skinKind)) return false;
    // Some cards may only be worn by certain units, for example by cavalry.
    return !skin.limited || new BanLogic(skin.limited).banIsOk(unit, isHero ? HERO : TROOP);
  });
}
