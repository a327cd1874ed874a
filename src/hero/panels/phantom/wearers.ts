import { num } from '../../../core/num';
import { CharData } from '../../../player/CharData';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { BanLogic } from '../../teams/BanLogic';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { wornCards } from '../../wornCards';
import { type Card, skinOf, sortedBy } from './cards';

/** Kinds of units in the rules that `BanLogic` checks. */
const HERO = 1;
const TROOP = 2;

/** Whether a hero or a troop type wears the cards. */
export type Side = 'hero' | 'army';

/**
 * The hero or troop type that wears phantom cards. He has some slots for them. The player must open a slot before he
 * can put a card into it.
 */
export interface Wearer {
  side: Side;
  uid: number;
  id: number;
  job: number;
  /** Quality of the hero or troop type. Some cards require one. */
  potential: number;
  /** The wearer's slots for phantom cards, each as "slot,open,card,skin". */
  slots: readonly string[];
}

export function wearerOf(side: Side, unit: HeroDataClass | ArmyClassData): Wearer {
  const { uid, id, job, phantomInfo: slots } = unit;
  const potential = side === 'hero' ? (unit as HeroDataClass).potential : (unit as ArmyClassData).quality;
  return { side, uid, id, job, potential, slots };
}

export function wearerByUid(side: Side, uid: number): Wearer | undefined {
  const unit = side === 'hero' ? HeroData.getHeroByUid(uid) : CampData.inst.getArmyByUid(uid);
  return unit ? wearerOf(side, unit) : undefined;
}

export function nameByUid(side: Side, uid: number): string {
  return (
    (side === 'hero' ? HeroData.getHeroByUid(uid)?.name : (CampData.inst.getArmyByUid(uid)?.armyData.name ?? '')) ?? ''
  );
}

export const cardsWornBy = (wearer: Wearer) => wornCards(wearer.slots) as Card[];

/** The phantom card in a slot of the wearer; slots are counted from 1. */
export function cardAt(wearer: Wearer, slot: number): Card | null {
  const [, open, uid] = (wearer.slots[slot - 1] ?? '').split(',');
  return open === 'true' && Number(uid) > 0 ? CharData.getPhantomCardsByuid(Number(uid)) : null;
}

/** Whether a hero or troop type may wear a card. Some cards are only for certain units, for example for cavalry. */
export function canWear(card: Card, { side, id, potential }: Wearer): boolean {
  const conditions = skinOf(card)?.limited;
  return !conditions || new BanLogic(conditions).banIsOk({ id, potential }, side === 'hero' ? HERO : TROOP);
}

/**
 * Sorts cards for a wearer. Cards that he can wear come first. Among these, his own cards come before unused ones, and
 * unused ones before cards of other units. Then the higher quality comes first.
 */
export function sortedFor(wearer: Wearer, cards: readonly Card[]): Card[] {
  const ownerRank = (owner: number) => {
    if (owner === wearer.uid) return 0;
    return owner ? 2 : 1;
  };
  return sortedBy(cards, (card) => [
    canWear(card, wearer) ? 0 : 1,
    ownerRank(num(card.bindUid)),
    -Number(skinOf(card)?.quality),
    num(card.heroSkinId),
  ]);
}
