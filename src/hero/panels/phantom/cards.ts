import { num } from '../../../core/num';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';

/**
 * A phantom card, which changes the appearance and the attributes of the hero or troop type that wears it. The table
 * row of its skin (`skinOf`) has its name, quality, attributes and skill.
 */
export type Card = (typeof CharData.m_phantomCards)[number];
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

export const uidOf = (card: Card) => num(card.phantomBodyUid);

/** Quality of the card's skin, from 1. */
export const qualityOf = (card: Card) => Number(skinOf(card)?.quality) || 0;

/** Text "type:skin:count" by which an item frame shows the phantom card. */
export const entryOf = (card: Card) => `${ComSlot.PHANTOM_SKIN}:${num(card.heroSkinId)}:1`;

/** The name of a skin in the colour of its quality. */
export function nameSkin(text: { text: string; color: string }, skin: ReturnType<typeof skinOf>): void {
  text.text = skin?.name ?? '';
  text.color = ResConfig.getTxtQulityColor(Number(skin?.quality));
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
