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

export const HERO_SKIN = 4;
export const TROOP_SKIN = 13;
const HERO = 1;
const TROOP = 2;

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
  places: readonly string[];
}

export function wearerOf(side: Side, unit: HeroDataClass | ArmyClassData): Wearer {
  const { uid, id, job, phantomInfo: places } = unit;
  return {
    side,
    uid,
    id,
    job,
    potential: side === 'hero' ? (unit as HeroDataClass).potential : (unit as ArmyClassData).quality,
    places,
  };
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

export const cardsWornBy = (wearer: Wearer) => wornCards(wearer.places) as Card[];

/** The phantom card in a slot of the wearer; slots are counted from 1. */
export function cardAt(wearer: Wearer, place: number): Card | null {
  const [, open, uid] = (wearer.places[place - 1] ?? '').split(',');
  return open === 'true' && Number(uid) > 0 ? CharData.getPhantomCardsByuid(Number(uid)) : null;
}

export function canWear(card: Card, { side, id, potential }: Wearer): boolean {
  const limited = skinOf(card)?.limited;
  return !limited || new BanLogic(limited).banIsOk({ id, potential }, side === 'hero' ? HERO : TROOP);
}

/**
 * Sorts cards for a wearer. Cards that he can wear come first. Among these, his own cards come before unused ones, and
 * unused ones before cards of other units. Then the higher quality comes first.
 */
export function sortedFor(wearer: Wearer, cards: readonly Card[]): Card[] {
  const rank = (card: Card) => {
    const owner = num(card.bindUid);
    return [
      canWear(card, wearer) ? 0 : 1,
      owner === wearer.uid ? 0 : owner ? 2 : 1,
      -Number(skinOf(card)?.quality),
      num(card.heroSkinId),
    ];
  };
  return sortedBy(cards, rank);
}

export function sortedBy(cards: readonly Card[], rank: (card: Card) => number[]): Card[] {
  const ranks = new Map(cards.map((card) => [card, rank(card)]));
  return [...cards].sort((a, b) => {
    const other = ranks.get(b)!;
    return (
      ranks
        .get(a)!
        .map((value, at) => value - other[at])
        .find((difference) => difference !== 0) ?? 0
    );
  });
}

/** Name and description of the skill of a skin, which is given as "kind:id". */
export function skillText(skill: string): { name: string; desc: string } {
  const [kind, id] = skill.split(':').map(Number);
  const fights = kind === HERO;
  const name = String(
    TemplateReader.getTemplateById<string>(fights ? TemplateReader.SKILL : TemplateReader.SKILLS, id)?.name ?? '',
  );
  return { name, desc: fights ? HeroData.getSkillCommonDesc(id, 0) : HeroData.getSkillSDesc(id) };
}

export interface AttributeLine {
  title: string;
  value: string;
}

/** Sums the attributes of skins. Returns one line for each attribute. */
export function attributeLines(texts: readonly unknown[]): AttributeLine[] {
  const sums: Record<string, ParsedAttribute> = {};
  for (const text of texts.flatMap((one) => splitList(one)))
    EquipData.inst.updateProp(EquipData.StringParAttributes(text), sums);
  return Object.values(sums)
    .sort((a, b) => Number(TemplateReader.getPropertyOfId(a.prop)) - Number(TemplateReader.getPropertyOfId(b.prop)))
    .map(({ prop, type, Per, base }) => {
      const share = Math.round(Per * 1e4) / 100;
      return {
        title: propName(prop, type),
        value:
          (base || !share ? `+${ComFunConfig.frameValue2(base)}` : '') +
          (share ? `+${Number.isInteger(share) ? share : share.toFixed(2)}%` : ''),
      };
    });
}

export function showAttributes(list: UiList, lines: readonly AttributeLine[]): void {
  list.itemRenderer = (index: number, row: UiOf<'Hero3/phantom_prop'>) => {
    row.getChild('title').text = lines[index].title;
    row.getChild('text_num').text = lines[index].value;
  };
  list.numItems = lines.length;
}
