import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { Text } from '../../../core/texts';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { BagData } from '../../../items/BagData';
import { EquipData } from '../../../items/EquipData';
import { suitName } from '../../../items/names';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines, attributeText, showAttributes } from '../shared/attributeLines';
import { stack } from './stack';
import { bonusesOf, bonusLines, equipmentAttributes, type Suit, type UnitTraits } from './equipmentBonuses';

/** Where the bonuses of a suit begin, below its pieces and gems. */
const BONUSES_TOP = 306;
/** Pages of the controller `c_on`. */
enum BonusLine {
  BRIGHT,
  PALE,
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
    // Places these lists one below the other, each with its heading. Empty ones are hidden.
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
      // Makes an item of the bag out of the server's data.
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
