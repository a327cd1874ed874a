import { propName } from '../../../core/attr';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { EquipData } from '../../../items/EquipData';
import type { ParsedAttribute } from '../../../items/equipTexts';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { BanLogic } from '../../teams/BanLogic';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { wornCards } from '../../wornCards';

export type Card = (typeof CharData.m_phantomCards)[number];
export type Side = 'hero' | 'army';

/** Kinds of skins: for a hero, or for a troop type. */
export const HERO_SKIN = 4;
export const TROOP_SKIN = 13;
/** Kinds of units in the rules that `BanLogic` checks. */
const HERO = 1;
const TROOP = 2;
/**
 * Kind of a skin's skill that works in battles. Other skills help while the hero or troop type is stationed somewhere.
 */
export const BATTLE_SKILL = 1;

/** Pages of the controller `c_use`: a cell in which the player can choose a phantom card. */
export enum CardCell {
  FREE,
  WORN,
  /** The hero or troop type cannot wear the card. */
  UNSUITABLE,
  /** The entry "no card". */
  NO_CARD,
}

export const skinOf = (card: Card) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, num(card.heroSkinId));

/** Text "type:skin:count" by which an item frame shows the phantom card. */
export const entryOf = (card: Card) => `${ComSlot.PHANTOM_SKIN}:${num(card.heroSkinId)}:1`;

/** The name of a skin in the colour of its quality. */
export function nameSkin(text: { text: string; color: string }, skin: ReturnType<typeof skinOf>): void {
  text.text = skin?.name ?? '';
  text.color = ResConfig.getTxtQulityColor(Number(skin?.quality));
}

/** The hero or troop type that wears the cards. */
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

/** Sorts cards by the first number that `keysOf` returns for them; if these are equal, by the second one, and so on. */
export function sortedBy(cards: readonly Card[], keysOf: (card: Card) => number[]): Card[] {
  const keys = new Map(cards.map((card) => [card, keysOf(card)]));
  return [...cards].sort((a, b) => {
    const keysOfB = keys.get(b)!;
    const differences = keys.get(a)!.map((key, index) => key - keysOfB[index]);
    return differences.find((difference) => difference !== 0) ?? 0;
  });
}

/** Name and description of the skill of a skin, which is given as "kind:id". */
export function skillText(skill: string): { name: string; desc: string } {
  const [kind, id] = skill.split(':').map(Number);
  const isBattleSkill = kind === BATTLE_SKILL;
  const table = isBattleSkill ? TemplateReader.SKILL : TemplateReader.SKILLS;
  const name = String(TemplateReader.getTemplateById<string>(table, id)?.name ?? '');
  return { name, desc: isBattleSkill ? HeroData.getSkillCommonDesc(id, 0) : HeroData.getSkillSDesc(id) };
}

export interface AttributeLine {
  title: string;
  value: string;
}

/**
 * Adds up attributes and returns one line for each, such as "Attack" and "+40+3%". Each of `texts` is a list
 * "name_share_value,…" from a table or from the server, with the share in ten-thousandths.
 */
export function attributeLines(texts: readonly unknown[]): AttributeLine[] {
  const sums: Record<string, ParsedAttribute> = {};
  for (const attribute of texts.flatMap((text) => splitList(text)))
    EquipData.inst.updateProp(EquipData.StringParAttributes(attribute), sums);
  const idOf = ({ prop }: ParsedAttribute) => Number(TemplateReader.getPropertyOfId(prop));
  const sortedSums = Object.values(sums).sort((a, b) => idOf(a) - idOf(b));
  return sortedSums.map((sum) => ({ title: propName(sum.prop, sum.type), value: bonusText(sum) }));
}

/** Text such as "+40+3%": the fixed value and the percentage of an attribute. Leaves out a value that is 0. */
function bonusText({ Per: share, base: fixedValue }: ParsedAttribute): string {
  const percent = Math.round(share * 1e4) / 100;
  const percentText = percent ? `+${Number.isInteger(percent) ? percent : percent.toFixed(2)}%` : '';
  // If both values are 0, the text is "+0".
  const flatText = fixedValue || !percent ? `+${ComFunConfig.frameValue2(fixedValue)}` : '';
  return flatText + percentText;
}

export function showAttributes(list: UiList, lines: readonly AttributeLine[]): void {
  list.itemRenderer = (index: number, row: UiOf<'Hero3/phantom_prop'>) => {
    row.getChild('title').text = lines[index].title;
    row.getChild('text_num').text = lines[index].value;
  };
  list.numItems = lines.length;
}
