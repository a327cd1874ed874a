import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { type Card, entryOf, HERO_SKIN, nameSkin, skinOf, sortedBy, TROOP_SKIN } from './cards';
import type { HeroPhantomMakeParam } from './phantomRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const MAKE_REQUEST = Proto.API.ProtoPlayer_PlayerActivatePhantomBodyReq;
const NO_MORE_TEXT = 212138;
const ASK_WORN_TEXT = 212140;
const CHANCE_TEXT = 212142;
const CHOOSE_TEXT = 212146;
const SEND_DELAY_MS = 1500;
/** How often the animation plays while the player waits for the new card. */
const CLIP_ROUNDS = 2;

const qualityOf = (card: Card) => Number(skinOf(card)?.quality) || 0;
const uidOf = (card: Card) => num(card.phantomBodyUid);

/** Text such as "40%": the chance to make a phantom card of this quality. */
export function chanceOf(quality: number): string {
  const entry = splitList(TemplateReader.getGameConfig(Setting.PHANTOM_CHANCES))
    .map((text) => text.split(':').map(Number))
    .find(([target]) => target === quality);
  return `${(entry?.[1] ?? 0) / 100}%`;
}

/** Makes one phantom card out of two cards of the next lower quality. */
export class HeroPhantomMake extends QF_Window<'Hero3/win_manufacture'> {
  private type = 0;
  private cards: Card[] = [];
  private readonly materials: [Card | null, Card | null] = [null, null];

  constructor() {
    super('Hero3/win_manufacture');
    const { view } = this;
    const list = view.getChild('list_item_choosed');
    list.setVirtual();
    list.setRenderer(this, this.drawCard);
    list.onRowSwitch(this, (row: UiComponent) => this.onClickCard(list.itemIndexOf(row)));
    for (const place of [0, 1])
      view.getChild(place ? 'btn_item2' : 'btn_item1').onClick(this, this.removeMaterial, [place]);
    view.getChild('btn_hero').onClick(this, this.changeType, [0]);
    view.getChild('btn_army').onClick(this, this.changeType, [1]);
    view.getChild('btn_show').selected = true;
    for (const name of ['btn_show', 'btn_change'] as const) view.getChild(name).onClick(this, this.reloadCards);
    view
      .getChild('btn_see')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW, { quality: this.quality + 1, type: this.type }),
      );
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_PHANTOM }));
    view.getChild('btn_get').onClick(this, this.onClickGet);
  }

  override onDisplay(record: HeroPhantomMakeParam): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.showClip(false);
    view.getChild('btn_item0').getChild('loader_content').url = 'ui://Common/img_hero';
    view.setPage('c_open', FunctionManage.inst.IsOpen(FunctionManageIdx.ARMY_PHANTOM) ? 0 : 1);
    this.type = record.type ? 1 : 0;
    view.setPage('c_tab', this.type);
    GameEventManager.onMsg(MAKE_REQUEST, this, this.clear);
    this.clear();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /**
   * If the window is closed during the animation, sends the request for the new card at once instead of after the
   * animation.
   */
  override onHide(): void {
    timer.runTimer(this, this.send);
    super.onHide();
  }

  /** Quality of the chosen cards; 0 if none is chosen. */
  private get quality(): number {
    const [card] = this.chosen;
    return card ? qualityOf(card) : 0;
  }

  private get chosen(): Card[] {
    return this.materials.filter((card) => card !== null);
  }

  private clear(): void {
    this.materials.fill(null);
    this.update();
  }

  private changeType(type: number): void {
    if (type === this.type) return;
    this.type = type;
    this.materials.fill(null);
    this.reloadCards();
  }

  private reloadCards(): void {
    this.update();
    this.view.getChild('list_item_choosed').scrollToView(0);
  }

  private update(): void {
    const { view } = this;
    const freeOnly = view.getChild('btn_show').selected;
    const order = view.getChild('btn_change').selected ? -1 : 1;
    const usable = CharData.getPhantomCardsByJob(-1, this.type ? TROOP_SKIN : HERO_SKIN).filter(
      (card) => qualityOf(card) < GameDataConfig.MAX_ITEM_QUALITY && !(freeOnly && num(card.bindUid)),
    );
    this.cards = sortedBy(usable, (card) => [num(card.bindUid) ? 1 : 0, order * qualityOf(card), num(card.heroSkinId)]);
    view.setPage('c_num', this.cards.length ? 0 : 1);
    this.draw();
  }

  /** Draws the list of cards and the two chosen ones. */
  private draw(): void {
    const { view, quality, chosen } = this;
    const list = view.getChild('list_item_choosed');
    list.clearSelection();
    list.numItems = this.cards.length;
    this.cards.forEach((card, index) => this.isChosen(card) && list.addSelection(index));
    this.materials.forEach((card, place) => {
      const slot = view.getChild(place ? 'btn_item2' : 'btn_item1');
      if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
      else ComSlot.clear(slot);
      slot.setPage('equiped', card ? 1 : 0);
      slot.setPage('is_show', card ? 0 : 1);
    });
    view.getChild('btn_get').enabled = chosen.length === 2;
    const target = view.getChild('btn_item0');
    target.getChild('lod_tab').url = ComSlot.HEROSKIN_ICON[quality ? quality + 1 : GameDataConfig.MAX_ITEM_QUALITY];
    target.getChild('text').text =
      chosen.length === 2
        ? TemplateReader.getLanguageById(CHANCE_TEXT, chanceOf(quality + 1))
        : TemplateReader.getLanguageById(CHOOSE_TEXT);
  }

  private isChosen(card: Card): boolean {
    return this.chosen.some((one) => uidOf(one) === uidOf(card));
  }

  private drawCard(index: number, row: UiOf<'Hero3/win_manufacture.list_item_choosed_item'>): void {
    const card = this.cards[index];
    row.setPage('c_use', Number(card.bindTrenchNum) > 0);
    ComSlot.setComSlot(row.getChild('com_slot'), entryOf(card), false).setOnClick(false);
    nameSkin(row.getChild('text_name'), skinOf(card));
    row.grayed = this.quality > 0 && qualityOf(card) !== this.quality;
  }

  private onClickCard(index: number): void {
    const card = this.cards[index];
    if (this.isChosen(card))
      this.materials[this.materials.findIndex((one) => one && uidOf(one) === uidOf(card))] = null;
    else if (this.chosen.length === 2) prompt(NO_MORE_TEXT);
    else if (this.quality && qualityOf(card) !== this.quality) prompt(Text.ONE_QUALITY);
    else this.materials[this.materials[0] ? 1 : 0] = card;
    this.draw();
  }

  private removeMaterial(place: number): void {
    if (!this.materials[place]) return;
    this.materials[place] = null;
    this.draw();
  }

  private onClickGet(): void {
    const { chosen } = this;
    if (chosen.length < 2) return;
    const uids = chosen.map(uidOf);
    if (!chosen.some((card) => num(card.bindUid))) this.startMaking(uids);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(ASK_WORN_TEXT),
        okHandler: Callback.of(this, this.startMaking, [uids]),
      });
  }

  /**
   * `uids` are the cards that were chosen when the player tapped the button. The player may choose other cards during
   * the animation.
   */
  private startMaking(uids: number[]): void {
    if (this.view.getChild('img_black').visible || Requests.isOpen(MAKE_REQUEST)) return;
    this.showClip(true);
    this.view.getChild('ani_get').setPlaySettings(0, -1, CLIP_ROUNDS);
    timer.once(SEND_DELAY_MS, this, this.send, [uids]);
  }

  private send(uids: number[]): void {
    this.showClip(false);
    PlayerLogic.sendPlayerMakePhantomBodyReq(uids);
  }

  private showClip(covered: boolean): void {
    this.view.getChild('img_black').visible = this.view.getChild('ani_get').visible = covered;
  }
}
