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
import {
  attributeLines,
  cardAt,
  entryOf,
  type Side,
  showAttributes,
  skillText,
  skinOf,
  type Wearer,
  wearerOf,
  cardsWornBy,
} from './cards';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

type Unit = HeroDataClass | ArmyClassData;

const ASK_OPEN_TEXT = 212137;
const ENOUGH_COLOR = '#CDEBF2';
const EMPTY = 0;
const WORN = 1;
const LOCKED = 2;

/** The phantom cards of a hero or troop type, which change its appearance and attributes, and the slots for them. */
export class HeroInfo_Phantom extends Page<'Hero3/HeroInfoUI_Phantom'> {
  private wearer: Wearer | undefined;
  /** Prices of locked slots as "type:id:count", by the number of the slot. */
  private readonly prices = new Map(
    splitList(TemplateReader.getGameConfig(Setting.PHANTOM_PRICES))
      .map((entry) => entry.split('_'))
      .map(([place, price]) => [Number(place), price]),
  );

  constructor(private readonly side: Side) {
    super('Hero3/HeroInfoUI_Phantom');
    this.name = 'HeroInfo_Phantom';
    const { view } = this;
    view.getChild('btn_help').onClick(this, () => explain(Text.PHANTOM_HELP, view.getChild('btn_help')));
    const places = view.getChild('list_phantom');
    places.setRenderer(this, this.drawPlace);
    places.on('clickitem', this, (row: UiComponent) => this.onClickPlace(places.itemIndexOf(row) + 1));
  }

  setData(unit?: Unit): void {
    const id = unit?.id ?? this.wearer?.id ?? 0;
    const now = this.side === 'hero' ? HeroData.getHeroById(id) : CampData.inst.getCamp(id);
    this.wearer = now ? wearerOf(this.side, now) : undefined;
    if (!now) return;
    const name = this.view.getChild('com_heroname');
    if (this.side === 'hero') HeroData.getHeroNameCom(now as HeroDataClass, name, 0);
    else CampData.inst.getHeroNameCom(now as ArmyClassData, name);
    this.showCards(cardsWornBy(this.wearer!).map(skinOf));
    this.view.getChild('list_phantom').numItems = this.wearer!.places.length;
  }

  refreshItem(): void {
    this.setData();
  }

  private showCards(skins: ReturnType<typeof skinOf>[]): void {
    const lines = attributeLines(skins.map((skin) => skin?.prop));
    showAttributes(this.view.getChild('list_prop'), lines);
    this.view.setPage('c_info', lines.length ? 0 : 1);
    const skills = [...new Set(skins)].map((skin) => skin?.skill ?? '').filter(Boolean);
    const list = this.view.getChild('list_skill');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/HeroInfoUI_Phantom.list_skill_item'>) => {
      const { name, desc } = skillText(skills[index]);
      row.getChild('text_Name').text = name;
      row.getChild('text_desc').text = desc;
    };
    list.numItems = skills.length;
  }

  private drawPlace(index: number, row: UiOf<'Hero3/HeroInfoUI_Phantom.list_phantom_item'>): void {
    const wearer = this.wearer!;
    const place = index + 1;
    const card = cardAt(wearer, place);
    const open = this.isOpen(place);
    row.setPage('c_state', card ? WORN : open ? EMPTY : LOCKED);
    row.showRedPoint(open && !card && hasFreeCard(wearer, this.side));
    if (card) ComSlot.setComSlot(row.getChild('btn_Phantom'), entryOf(card), false).setOnClick(false);
    const price = this.prices.get(place);
    if (open || !price) return;
    const [, item] = price.split(':');
    row.getChild('lod_icon').icon = ResConfig.getUItemIconUrl(item);
    const cost = row.getChild('text_cost');
    cost.text = String(costCount(price));
    cost.color =
      CharData.getResValue(Number(item)) >= costCount(price) ? ENOUGH_COLOR : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  private isOpen(place: number): boolean {
    return this.wearer?.places[place - 1]?.split(',')[1] === 'true';
  }

  private onClickPlace(place: number): void {
    const { wearer, side } = this;
    if (!wearer) return;
    if (this.isOpen(place)) {
      openPanel(PanelManageIdx.HERO_PHANTOM_POPUP, {
        uid: wearer.uid,
        type: side,
        posId: place,
        cardInfo: cardAt(wearer, place),
      });
      return;
    }
    const price = this.prices.get(place);
    if (!price) return;
    const content = TemplateReader.getLanguageById(
      ASK_OPEN_TEXT,
      `${HeroData.getNameByID(price.split(':')[1])} x${costCount(price)}`,
    );
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content,
      okHandler: Callback.of(this, this.openPlace, [wearer.uid, place, price]),
    });
  }

  private openPlace(uid: number, place: number, price: string): void {
    if (!canPay(price)) showSource(price);
    else if (this.side === 'hero') HeroLogic.sendOpenHeroPhantomBodyInfoTrenchReq(uid, place);
    else CampLogic.sendOpenArmyPhantomBodyInfoTrenchReq(uid, place);
  }
}
