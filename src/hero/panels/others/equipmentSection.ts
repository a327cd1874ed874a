import { ComFunConfig } from '../../../core/ComFunConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { Text } from '../../../core/texts';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { BagData } from '../../../items/BagData';
import { EquipData } from '../../../items/EquipData';
import { setBonuses } from '../../../items/equipRules';
import { suitName } from '../../../items/names';
import { parseEquipProp, parseProp } from '../../../items/equipTexts';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines, showAttributes } from '../shared/attributeLines';
import { stack } from './stack';
import { attributeText } from './sections';

type Suit = Messages['ProtoSmithy.QuickEquip'];

/** Where the bonuses of a suit begin, below its pieces and gems. */
const BONUSES_TOP = 306;
/** Pages of the controller `c_on`. */
enum BonusLine {
  BRIGHT,
  PALE,
}

/** Traits of the shown hero or troop type. Some attributes only help units of one job, country or sex. */
export interface UnitTraits {
  job: number;
  country: number;
  sex?: number;
}

/**
 * The equipment of another player. He can have several suits, each with a piece of equipment for every place, and gems.
 * A suit gives a bonus for several pieces of the same set.
 *
 * `show` lists the attributes of all suits, with a tab for each suit. `showSuit` draws the suit of the selected tab.
 */
export class HeroDtailsEquip extends Page<'Hero3/com_equip'> {
  private suits: readonly Suit[] = [];
  /** Called when the section has changed its height. */
  onResized: () => void = () => {};

  constructor() {
    super('Hero3/com_equip');
    const tabs = this.view.getChild('list_tab');
    tabs.on('clickitem', this, () => {
      this.showSuit(tabs.selectedIndex);
      this.onResized();
    });
  }

  /** Shows a tab for each suit, and the attributes of all suits that help a unit with these traits. */
  show(suits: readonly Suit[], traits: UnitTraits): boolean {
    this.suits = suits;
    const tabs = this.view.getChild('list_tab');
    tabs.itemRenderer = (index: number, tab: UiOf<'Hero3/com_equip.list_tab_item'>) =>
      void (tab.getChild('title').text = suitName(suits[index].suitId));
    tabs.numItems = suits.length;
    tabs.selectedIndex = 0;
    showAttributes(this.view.getChild('list_text2'), attributeLines(equipmentAttributes(suits, traits)));
    this.showSuit(0);
    return true;
  }

  /** Shows one suit: its pieces and gems, and the bonuses for sets, for the levels of its places and for resonance. */
  private showSuit(index: number): void {
    const { view } = this;
    const suit = this.suits[index];
    this.showPieces(suit);
    this.showGems(suit);
    this.showBonuses(suit.suitId);
    const levelBonuses = EquipData.inst.getIntensifyPropforSuit(suit.suitId, suit);
    showAttributes(view.getChild('list_position'), attributeLines(levelBonuses.map(attributeText)));
    const resonanceBonuses = EquipData.inst.getResonancePropforSuit(suit.suitId, suit);
    showAttributes(view.getChild('list_relation'), attributeLines(resonanceBonuses.map(attributeText)));
    view.getChild('text_title5').text = TemplateReader.getLanguageById2(Text.RESONANCE_LEVEL, suit.resonaceLevel);
    stack(
      this,
      BONUSES_TOP,
      [view.getChild('text_title2'), view.getChild('list_prop')],
      [view.getChild('text_title3'), view.getChild('list_text2')],
      [view.getChild('text_title4'), view.getChild('list_position')],
      [view.getChild('text_title5'), view.getChild('list_relation')],
    );
  }

  /** Shows the places of a suit: their pieces and levels. A tap on a piece opens its details. */
  private showPieces({ equips, partInfo: placeLevels }: Suit): void {
    const list = this.view.getChild('list_icon1');
    list.itemRenderer = (index: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
      const place = index + 1;
      const piece = equips[place];
      slot.offAll(this);
      if (!piece) return ComSlot.clear(slot);
      const item = BagData.changeItemData(null, piece);
      const intensify = placeLevels[place] ?? 0;
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${item.itemID}:0`)
        .setOnClick(false)
        .setNum(intensify ? `+${intensify}` : '');
      slot.onClick(this, () => openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { ...item, isShare: true, intensify }));
    };
    list.numItems = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
  }

  /** Shows the sockets of a suit. Each kind of gem has its own. */
  private showGems({ stoneIds }: Suit): void {
    const list = this.view.getChild('list_icon2');
    list.itemRenderer = (index: number, slot: UiComponent) => {
      const gem = stoneIds[index + 1];
      if (gem) ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${gem}:0`);
      else ComSlot.clear(slot);
    };
    list.numItems = GameDataConfig.STONE_TYPE_COUNT;
  }

  /**
   * Lists the bonuses that a suit gives for wearing several pieces of the same set. A bonus is pale if it is active in
   * another suit instead.
   */
  private showBonuses(suitId: number): void {
    const bonusesOfThisSuit = bonusesOf(this.suits).filter((bonus) => bonus.suitId === suitId);
    const lines = bonusesOfThisSuit.flatMap(bonusLines);
    const list = this.view.getChild('list_prop');
    list.itemRenderer = (index: number, line: UiOf<'Hero3/com_equip.list_prop_item'>) => {
      const { name, title, value, color, isActive } = lines[index];
      line.setPage('c_on', isActive ? BonusLine.BRIGHT : BonusLine.PALE);
      line.getChild('text_suitname').text = name;
      line.getChild('text_suitname').color = color;
      line.getChild('text_name0').text = title;
      line.getChild('text_prop0').text = value;
    };
    list.numItems = lines.length;
  }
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
function bonusLines({ set, quality, num: pieceCount, isActive }: ReturnType<typeof bonusesOf>[number]) {
  const setName = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
  const countText = TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[pieceCount]);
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
function equipmentAttributes(suits: readonly Suit[], { job, country, sex = 0 }: UnitTraits): string[] {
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
  return ComFunConfig.filtrateProp(typedAttributes, job, country, sex).map(({ text }) => text);
}

const piecesOf = ({ equips }: Suit) => Object.values(equips).map((piece) => BagData.changeItemData(null, piece));

/** Item ids of the gems that are set in a suit. */
export const stonesOf = ({ stoneIds }: Suit): number[] => Object.values(stoneIds).filter(Boolean);
