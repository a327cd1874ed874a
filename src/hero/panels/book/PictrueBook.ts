import type { ComPublicData } from '../../../core/ComPublicData';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { thenGuideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { Proto } from '../../../proto/Proto';
import { QF_Dialog } from '../../../ui/framework/QF_Dialog';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import {
  CardState,
  cardsOf,
  levelOf,
  type PictureKind,
  type PictureRow,
  stateOf,
  waits,
} from '../../pictures/pictureCards';

const IN_VIEW = 5;
const STEP = 4;
/** Cards before the first one that waits. */
const MARGIN = 2;
const PALE = 0.35;

type Card = UiOf<'Picture/card'>;
const KINDS: PictureKind[] = [1, 2];

/** A card for every hero and every troop type; those of the player can be recorded and raised. */
export class PictrueBook extends QF_Dialog<'Picture/picture'> {
  private readonly cards: Record<PictureKind, PictureRow[]> = { 1: [], 2: [] };
  private readonly lists = { 1: this.view.getChild('list_Herospine'), 2: this.view.getChild('list_Armyspine') };
  private kind: PictureKind = 1;
  /** The card that was opened last, if there was something to do. */
  private opened = 0;

  constructor() {
    super('Picture/picture');
    const { view } = this;
    for (const kind of KINDS) {
      this.lists[kind].setVirtual();
      this.lists[kind].setRenderer(this, (index: number, card: Card) => this.drawCard(kind, index, card));
      this.lists[kind].scrollPane!.on('scroll', this, this.showArrows);
    }
    view.getChild('btn_hero').onClick(this, () => this.turnTo(1));
    view.getChild('btn_army').onClick(this, () => this.turnTo(2));
    view.getChild('btn_left').onClick(this, () => this.leaf(-STEP));
    view.getChild('btn_right').onClick(this, () => this.leaf(STEP));
    view.getChild('btn_prop').onClick(this, () => PictureBookLogic.sendProps());
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    PictureBookLogic.sendPicTureInfo();
    const { API } = Proto;
    for (const code of [API.ProtoHero_HeroGetPictureInfoReq, API.ProtoHero_HeroUpgradePictureReq])
      GameEventManager.onMsg(code, this, this.update);
    GameEventManager.on(GameEventType.HERO_PICPROP_CLOSE, this, this.afterCard);
    GameEventManager.on(GameEventType.GUIDE_OVER, this, () => this.afterCard(0));
    for (const kind of KINDS) this.cards[kind] = cardsOf(kind);
    if (record?.isBack()) this.update();
    else this.turnTo(this.firstWaiting(1) < 0 && this.firstWaiting(2) >= 0 && troopsAreOpen() ? 2 : 1);
    return true;
  }

  private firstWaiting(kind: PictureKind): number {
    return this.cards[kind].findIndex(({ id }) => waits(kind, id));
  }

  private turnTo(kind: PictureKind): void {
    if (kind === 2 && !troopsAreOpen()) {
      prompt(Text.TROOPS_OPEN_AT, FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_CAMP));
      kind = 1;
    }
    this.kind = kind;
    this.view.setPage('selectM', kind - 1);
    this.update();
    this.lists[kind].scrollToView(Math.max(this.firstWaiting(kind) - MARGIN, 0), false, true);
    this.showArrows();
  }

  private update(): void {
    this.lists[this.kind].numItems = this.cards[this.kind].length;
    this.view.getChild('btn_hero').showRedPoint(this.firstWaiting(1) >= 0);
    this.view.getChild('btn_army').showRedPoint(troopsAreOpen() && this.firstWaiting(2) >= 0);
    this.showArrows();
  }

  private drawCard(kind: PictureKind, index: number, card: Card): void {
    const { id, name } = this.cards[kind][index];
    const level = levelOf(kind, id);
    const picture = card.getChild('com_ani').getChild('lod_army');
    picture.url = kind === 1 ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
    picture.grayed = level === undefined;
    picture.alpha = level === undefined && stateOf(kind, id) === CardState.RESTS ? PALE : 1;
    card.getChild('text_name').text = name;
    card.getChild('com_star').visible = level !== undefined;
    card.getChild('com_star').setPage('c_star', level ?? 0);
    card.setPage('c_jh', stateOf(kind, id));
    card.offAll(this);
    card.onClick(this, () => this.openCard(kind, id));
  }

  private openCard(kind: PictureKind, id: number): void {
    this.opened = waits(kind, id) ? id : 0;
    openPanel(PanelManageIdx.PICTRUESINGLEPROP, { type: kind, id }, thenGuideDone());
  }

  /** Celebrates what has grown, then leads to the next card that waits. */
  private afterCard(grown: number): void {
    this.update();
    const at = this.cards[this.kind].findIndex(({ id }) => id === this.opened);
    const card = this.lists[this.kind].rowAt(at) as Card | null;
    if (!grown || !card) {
      this.lead();
      return;
    }
    const light = card.getChild('com_ani').getChild('ani_picture');
    light.visible = true;
    light.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(this, () => {
        light.visible = false;
        this.lead();
      }),
    );
  }

  private lead(): void {
    if (!this.opened || waits(this.kind, this.opened)) return;
    // Cards do not move away from under the finger while there is still something to do among them.
    const inView = this.cards[this.kind].slice(this.first, this.first + IN_VIEW);
    if (inView.some(({ id }) => waits(this.kind, id))) return;
    const other: PictureKind = this.kind === 1 ? 2 : 1;
    const next = this.firstWaiting(this.kind);
    if (next >= 0) this.lists[this.kind].scrollToView(Math.max(next - MARGIN, 0), true, true);
    else if (this.firstWaiting(other) >= 0 && (other === 1 || troopsAreOpen())) this.turnTo(other);
  }

  // Leafing

  private get first(): number {
    return Math.max(this.lists[this.kind].getFirstChildInView(), 0);
  }

  private leaf(by: number): void {
    const last = this.cards[this.kind].length - 1;
    this.lists[this.kind].scrollToView(Math.max(0, Math.min(this.first + by, last)), true, true);
  }

  private showArrows(): void {
    const { kind, first } = this;
    const some = (cards: PictureRow[]) => cards.some(({ id }) => waits(kind, id));
    this.view.getChild('btn_left').showRedPoint(some(this.cards[kind].slice(0, first)));
    this.view.getChild('btn_right').showRedPoint(some(this.cards[kind].slice(first + IN_VIEW)));
  }

  /** The hero whom the tutorial shows. */
  getGuideGetActItem(): UiComponent | null {
    return (this.kind === 1 && (this.lists[1].rowAt(this.firstWaiting(1)) as UiComponent | null)) || null;
  }
}

const troopsAreOpen = () => FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
