import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { BagData } from '../../../items/BagData';
import { SUIT_FUNCTIONS } from '../../../items/equipRules';
import { parseEquipProp, parseProp } from '../../../items/equipTexts';
import type { Messages } from '../../../proto/gen/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { fitTo } from '../detail/fitTo';
import { type AttributeLine, attributeLines, showAttributes } from '../phantom/cards';

type Suit = Messages['ProtoSmithy.QuickEquip'];

/** Shows the lines in a list that stands last in its section. */
function endWith(page: Page, list: UiList, lines: readonly AttributeLine[]): void {
  showAttributes(list, lines);
  list.resizeToFit();
  fitTo(page, list);
}

/** Bonuses by name. */
export class HeroDetailAddProp extends Page<'Hero3/com_info_list'> {
  constructor() {
    super('Hero3/com_info_list');
  }

  /** "name:value,…" */
  show(text: string): void {
    const lines = splitList(text).map((entry) => {
      const [name, value] = entry.split(':');
      return { title: name, value: `+${value}` };
    });
    endWith(this, this.view.getChild('list_text'), lines);
  }
}

/** A military rank with what it and the ranks below have taught. */
export class HeroDetailMilitaryRank extends Page<'Hero3/com_rank'> {
  constructor() {
    super('Hero3/com_rank');
  }

  show(id: number): void {
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, id);
    if (rank) this.view.getChild('text_title').text = rank.name;
    const learned = TemplateReader.getTemplateArray(TemplateReader.MILITARY).filter((row) => row.skill && row.id <= id);
    const skills = this.view.getChild('list_skill1');
    skills.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      const { skill, skilllv } = learned[index];
      ComSlot.createEx(slot, {
        type: GameDataConfig.COST_TYPE_SKILL,
        itemID: skill,
        itemValue: skilllv,
        isClick: true,
      });
    };
    skills.numItems = learned.length;
    const list = this.view.getChild('list_text');
    list.y = learned.length ? skills.y + skills.height + 10 : skills.y;
    endWith(this, list, attributeLines([rank?.prop]));
  }
}

enum Place {
  EMPTY,
  WORN,
  LOCKED = 3,
}

/** The phantom cards that somebody wears. */
export class HeroDetailPhantom extends Page<'Hero3/com_phantom'> {
  constructor() {
    super('Hero3/com_phantom');
  }

  /** "place,open,card,skin;…" */
  show(text: string): void {
    const places = splitList(text, ';').map((place) => place.split(','));
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_phantom.list_item_item'>) => {
      const [, open, card, skin] = places[index];
      item.setPage('c_state', Number(card) ? Place.WORN : open === 'true' ? Place.EMPTY : Place.LOCKED);
      if (Number(card)) ComSlot.setComSlot(item.getChild('btn_Phantom'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`);
    };
    list.numItems = places.length;
    const skins = places.map(([, , , skin]) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin)?.prop);
    endWith(this, this.view.getChild('list_prop'), attributeLines(skins));
  }
}

/** What a lord wears, suit by suit. */
export class HeroDtailsEquip extends Page<'Hero3/com_equip'> {
  private suits: readonly Suit[] = [];
  /** Its height has changed. */
  resized: () => void = () => {};

  constructor() {
    super('Hero3/com_equip');
    const tabs = this.view.getChild('list_tab');
    tabs.on('clickitem', this, () => {
      this.showSuit(tabs.selectedIndex);
      this.resized();
    });
  }

  show(suits: readonly Suit[]): void {
    this.suits = suits;
    const tabs = this.view.getChild('list_tab');
    tabs.itemRenderer = (index: number, tab: UiOf<'Hero3/com_equip.list_tab_item'>) =>
      void (tab.getChild('title').text = String(
        TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, SUIT_FUNCTIONS[suits[index].suitId - 1])?.name ?? '',
      ));
    tabs.numItems = suits.length;
    tabs.selectedIndex = 0;
    this.showSuit(0);
  }

  private showSuit(index: number): void {
    const suit = this.suits[index];
    const pieces = Object.entries(suit?.equips ?? {});
    const stones = Object.values(suit?.stoneIds ?? {}).filter(Boolean);
    const worn = this.view.getChild('list_icon1');
    worn.itemRenderer = (at: number, slot: UiComponent) => {
      const [place, piece] = pieces[at];
      const { itemID, uid, randProp } = BagData.changeItemData(null, piece);
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${itemID}:0`).setOnClick(false);
      slot.offAll(this);
      slot.onClick(this, () =>
        openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, {
          itemID,
          uid,
          randProp,
          isShare: true,
          intensify: suit.partInfo[Number(place)] ?? 0,
        }),
      );
    };
    worn.numItems = pieces.length;
    worn.resizeToFit();
    const gems = this.view.getChild('list_icon2');
    gems.itemRenderer = (at: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${stones[at]}:0`);
    gems.numItems = stones.length;
    gems.visible = stones.length > 0;
    gems.y = worn.y + worn.height + 8;
    const list = this.view.getChild('list_text2');
    list.y = gems.visible ? gems.y + gems.height + 8 : gems.y;
    const texts = pieces.flatMap(([, piece]) => {
      const record = BagData.changeItemData(null, piece);
      return [...parseEquipProp(record).prop, ...record.randProp.map(({ prop }) => prop)];
    });
    const ofStones = stones.flatMap((id) =>
      parseProp(String(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.data ?? '')),
    );
    endWith(this, list, attributeLines([...texts, ...ofStones]));
  }
}
