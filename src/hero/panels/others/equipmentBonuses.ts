import { ComFunConfig } from '../../../core/ComFunConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { BagData } from '../../../items/BagData';
import { EquipData } from '../../../items/EquipData';
import { parseEquipProp, parseProp } from '../../../items/equipTexts';
import type { Messages } from '../../../generated/proto/messages';
import { attributeLines } from '../shared/attributeLines';
import { setBonuses } from '../../../items/setBonuses';

// What a player's equipment gives to a hero or troop type. The player can have several suits, each with a piece of
// equipment for every place, and gems. Several pieces of the same set give a further bonus.

export type Suit = Messages['ProtoSmithy.QuickEquip'];

/** Traits of the shown hero or troop type. Some attributes only help units of one job, country or sex. */
export interface UnitTraits {
  job: number;
  country: number;
  sex?: number;
}

/**
 * The bonuses that each suit gives for wearing several pieces of the same set. If several suits have the same bonus, it
 * is active only in the suit where its quality is best. If the qualities are equal, it is active in the first of these
 * suits.
 */
export function bonusesOf(suits: readonly Suit[]) {
  const bonuses = suits.flatMap(bonusesOfSuit);
  const isActive = ({ set, num: pieceCount, quality, suitId }: (typeof bonuses)[number]) => {
    const sameBonuses = bonuses.filter((other) => other.set === set && other.num === pieceCount);
    const bestQuality = Math.max(...sameBonuses.map((other) => other.quality));
    const activeBonus = sameBonuses.find((other) => other.quality === bestQuality)!;
    return quality === bestQuality && activeBonus.suitId === suitId;
  };
  return bonuses.map((bonus) => ({ ...bonus, isActive: isActive(bonus) }));
}

function bonusesOfSuit(suit: Suit) {
  const pieces = piecesOf(suit).map(({ itemID, temItem }) => ({ itemId: itemID, quality: Number(temItem?.quality) }));
  return setBonuses(pieces).map((bonus) => ({ ...bonus, suitId: suit.suitId }));
}

/**
 * A line for each attribute that a set of equipment gives for wearing several of its pieces. Each line names the set
 * and the number of pieces.
 */
export function bonusLines({ set, quality, num: pieceCount, isActive }: ReturnType<typeof bonusesOf>[number]) {
  const setName = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
  const countText = TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[pieceCount]);
  // `parseSuitProp` returns the set's attributes by quality and number of pieces.
  const attributes = EquipData.parseSuitProp(set)[quality]?.[pieceCount] ?? [];
  return attributes.map((attribute) => {
    const [attributeLine] = attributeLines([attribute]);
    return {
      ...attributeLine,
      name: `${setName} ${countText}`,
      color: ComFunConfig.getColorOfQuality(quality),
      isActive,
    };
  });
}

/**
 * Attributes of all equipment and gems in the player's suits that help a unit with these traits, as
 * "name_share_value_type".
 */
export function equipmentAttributes(suits: readonly Suit[], { job, country, sex = 0 }: UnitTraits): string[] {
  const pieces = suits.flatMap(piecesOf);
  const gems = suits.flatMap(stonesOf);
  const attributesOfPieces = pieces.flatMap((piece) => [
    ...parseEquipProp(piece).prop,
    ...piece.randProp.map(({ prop }) => prop),
  ]);
  const attributesOfGems = gems.flatMap((id) =>
    parseProp(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.data ?? ''),
  );
  // `type` says which units an attribute helps.
  const typedAttributes = [...attributesOfPieces, ...attributesOfGems].map((text) => ({
    text,
    type: EquipData.StringParAttributes(text).type,
  }));
  // Keeps the attributes that help a unit with these traits.
  return ComFunConfig.filtrateProp(typedAttributes, job, country, sex).map(({ text }) => text);
}

const piecesOf = ({ equips }: Suit) => Object.values(equips).map((piece) => BagData.changeItemData(null, piece));

/** Item ids of the gems that are set in a suit. */
export const stonesOf = ({ stoneIds }: Suit): number[] => Object.values(stoneIds).filter(Boolean);
