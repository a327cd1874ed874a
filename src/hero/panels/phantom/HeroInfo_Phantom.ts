import { explain } from '../../../core/explain';
import { canPay, costCount } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { hasFreeCard } from '../../wornCards';
import { Page } from '../../../ui/framework/Page';
import { entryOf, skillText, skinOf } from './cards';
import { cardAt, type Side, type Wearer, wearerOf, cardsWornBy } from './wearers';
import { attributeLines, showAttributes } from '../shared/attributeLines';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

type Unit = HeroDataClass | ArmyClassData;

const ASK_OPEN_TEXT = 212137;
const ENOUGH_COLOR = '#CDEBF2';

/** Pages of the controller `c_state`: a slot for a phantom card. */
enum SlotState {
  EMPTY,
  WORN,
  LOCKED,
}

/**
 * The page with the phantom cards of a hero or troop type. A card changes the appearance and the attributes of the unit
 * that wears it. A unit has some slots for cards, which the player must open first.
 *
 * `setData` shows the slots and what the cards give. A tap on a slot opens it, or the list of cards for it
 * (`onClickSlot`).
 */
export class HeroInfo_Phantom extends Page<'Hero3/HeroInfoUI_Phantom'> {
  /** The shown hero or troop type, with its slots. */
  private wearer: Wearer | undefined;
  /** Prices of locked slots as "type:id:count", by the number of the slot. */
  private readonly prices = new Map(
    splitList(TemplateReader.getGameConfig(Setting.PHANTOM_PRICES))
      .map((entry) => entry.split('_'))
      .map(([slot, price]) => [Number(slot), price]),
  );

  constructor(private readonly side: Side) {
    super('Hero3/HeroInfoUI_Phantom');
    this.name = 'HeroInfo_Phantom';
    const { view } = this;
    view.getChild('btn_help').onClick(this, () => explain(Text.PHANTOM_HELP, view.getChild('btn_help')));
    const slots = view.getChild('list_phantom');
    slots.setRenderer(this, this.drawSlot);
    slots.on('clickitem', this, (row: UiComponent) => this.onClickSlot(slots.itemIndexOf(row) + 1));
  }

  /**
   * Shows the phantom cards of a hero or troop type. They give him attributes and another appearance. Without `unit`,
   * updates the one that is shown already.
   */
  setData(unit?: Unit): void {
    const id = unit?.id ?? this.wearer?.id ?? 0;
    const currentUnit = this.side === 'hero' ? HeroData.getHeroById(id) : CampData.inst.getCamp(id);
    this.wearer = currentUnit ? wearerOf(this.side, currentUnit) : undefined;
    if (!currentUnit) return;
    const name = this.view.getChild('com_heroname');
    if (this.side === 'hero') HeroData.getHeroNameCom(currentUnit as HeroDataClass, name);
    else CampData.inst.getHeroNameCom(currentUnit as ArmyClassData, name);
    this.showBonuses(cardsWornBy(this.wearer!).map(skinOf));
    this.view.getChild('list_phantom').numItems = this.wearer!.slots.length;
  }

  /** Called when the player's items have changed: he may be able to open a slot now. */
  refreshItem(): void {
    this.setData();
  }

  /**
   * Shows the attributes and skills that the worn skins give. Two cards of the same skin both add their attributes, but
   * the skin's skill counts once.
   */
  private showBonuses(skins: ReturnType<typeof skinOf>[]): void {
    const lines = attributeLines(skins.map((skin) => skin?.prop));
    showAttributes(this.view.getChild('list_prop'), lines);
    const hasNoAttributes = lines.length === 0;
    this.view.setPage('c_info', hasNoAttributes);
    const skills = [...new Set(skins)].map((skin) => skin?.skill ?? '').filter(Boolean);
    const list = this.view.getChild('list_skill');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/HeroInfoUI_Phantom.list_skill_item'>) => {
      const { name, desc } = skillText(skills[index]);
      row.getChild('text_Name').text = name;
      row.getChild('text_desc').text = desc;
    };
    list.numItems = skills.length;
  }

  /** Shows a slot with its phantom card, or its price if it is locked. Slots are numbered from 1. */
  private drawSlot(index: number, row: UiOf<'Hero3/HeroInfoUI_Phantom.list_phantom_item'>): void {
    const wearer = this.wearer!;
    const slot = index + 1;
    const card = cardAt(wearer, slot);
    const isOpen = this.isOpen(slot);
    const stateWithoutCard = isOpen ? SlotState.EMPTY : SlotState.LOCKED;
    row.setPage('c_state', card ? SlotState.WORN : stateWithoutCard);
    row.showRedPoint(isOpen && !card && hasFreeCard(wearer, this.side));
    if (card) ComSlot.setComSlot(row.getChild('btn_Phantom'), entryOf(card), false).setOnClick(false);

    const price = this.prices.get(slot);
    if (isOpen || !price) return;
    const [, item] = price.split(':');
    row.getChild('lod_icon').icon = ResConfig.getUItemIconUrl(item);
    const canAfford = CharData.getResValue(Number(item)) >= costCount(price);
    row.getChild('text_cost').text = String(costCount(price));
    // Red if the player cannot pay.
    row.getChild('text_cost').color = canAfford ? ENOUGH_COLOR : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  private isOpen(slot: number): boolean {
    // "slot,open,card,skin"
    return this.wearer?.slots[slot - 1]?.split(',')[1] === 'true';
  }

  /** Lets the player choose the phantom card for an open slot, or asks whether to pay for opening a locked one. */
  private onClickSlot(slot: number): void {
    const { wearer, side } = this;
    if (!wearer) return;
    if (this.isOpen(slot)) {
      const cardInfo = cardAt(wearer, slot);
      openPanel(PanelManageIdx.HERO_PHANTOM_POPUP, { uid: wearer.uid, type: side, posId: slot, cardInfo });
      return;
    }
    const price = this.prices.get(slot);
    if (!price) return;
    const [, item] = price.split(':');
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_OPEN_TEXT, `${HeroData.getNameByID(item)} x${costCount(price)}`),
      okHandler: Callback.of(this, this.openSlot, [wearer.uid, slot, price]),
    });
  }

  private openSlot(uid: number, slot: number, price: string): void {
    if (!canPay(price)) showSource(price);
    else if (this.side === 'hero') HeroLogic.sendOpenHeroPhantomBodyInfoTrenchReq(uid, slot);
    else CampLogic.sendOpenArmyPhantomBodyInfoTrenchReq(uid, slot);
  }
}
