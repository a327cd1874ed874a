import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { CampData } from '../hero/troops/CampData';
import { CampLogic } from '../hero/troops/CampLogic';
import { CharData } from '../player/CharData';
import { ComHero } from '../ui/widgets/ComHero';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ObtainItemDialogData } from '../ui/widgets/ObtainItemDialogData';
import { showRewards } from '../ui/widgets/showRewards';
import type { Drawn } from './drawRecord';
import { showDrawCost } from './drawCosts';
import { PubLogic, rewardEntry } from './PubLogic';
import type { PubShowParam } from './PubParams';
import { PubTab } from './PubTab';
import { RevealOrder } from './revealOrder';

type Card = UiOf<'Pub/show_card'>;

export enum PubShowState {
  NULL,
  ITEM_FILLING,
  ITEM_SHOW,
  HERO_SHOW,
  END,
}

const DRAW_SOUND = 141;
const { API } = Proto;
const DRAWS: readonly number[] = [
  API.ProtoHero_HeroGoldOneRecruitReq,
  API.ProtoHero_HeroGoldTenRecruitReq,
  API.ProtoHero_HeroWgbyRecruitReq,
];
const PLACES = 10;
const MS_BETWEEN_CARDS = 300;
const BACKGROUND_PAGES: Partial<Record<PubTab, number>> = {
  [PubTab.God]: 1,
  [PubTab.CROSS_SERVER]: 2,
  [PubTab.HERORECUIT]: 3,
  [PubTab.Army_Normal]: 4,
  [PubTab.Army_Senior]: 4,
};
const AGAIN_TEXT = 105349;
const TEN_AGAIN_TEXT = 702265;
const TAVERN_HALF = 11;
const REVEALING = 0;
const DONE = 1;
const WAITING = 2;
const OWNED_SOULS = 5;

/** Adds up the counts of gifts with the same type and id. Each gift keeps the place of its first entry. */
function mergeGifts(gifts: readonly string[]): string[] {
  const sums = new Map<string, number>();
  for (const gift of gifts) {
    const [type, id, count] = gift.split(':');
    sums.set(`${type}:${id}`, (sums.get(`${type}:${id}`) ?? 0) + Number(count));
  }
  return [...sums].map(([key, count]) => `${key}:${count}`);
}

/**
 * Animation of the heroes and items that the player has drawn. When the window closes, it lists the rewards of all
 * draws since it opened.
 */
export class PubShow extends QF_Dialog<'Pub/Pubshow1'> {
  private readonly cards: Card[];
  private m_param!: PubShowParam;
  private m_curState = PubShowState.NULL;
  private m_obtainData = new ObtainItemDialogData();
  private m_aryItem: Drawn[] = [];
  private order: RevealOrder | null = null;

  constructor() {
    super('Pub/Pubshow1');
    const { view } = this;
    this.cards = Array.from({ length: PLACES }, (_, i) => view.getChild(`btn_${i + 1}` as 'btn_1'));
    view.getChild('lod_bg').url = ResConfig.getPubShowBg();
    view.getChild('btn_close').onClick(this, this.finish);
    view.getChild('btn_ok').onClick(this, this.finish);
    view.getChild('btn_get').onClick(this, this.drawAgain);
    GameEventManager.on(
      GameEventType.SCENE_CHANGE_COMPLETE,
      PubShow,
      () => (this.m_obtainData = new ObtainItemDialogData()),
    );
    this.coverScreen(view.getChild('lod_bg'));
  }

  isPlaying(): boolean {
    return [PubShowState.ITEM_FILLING, PubShowState.ITEM_SHOW, PubShowState.HERO_SHOW].includes(this.m_curState);
  }

  private nextCard(): void {
    this.order?.cardClosed();
  }

  gather(reward: readonly Drawn[], gift: readonly string[]): void {
    const all = this.m_obtainData;
    all.item.push(...reward.map(rewardEntry));
    all.gift = mergeGifts([...(all.gift ?? []), ...gift]);
  }

  override onDisplay(record: PubShowParam): boolean {
    const back = record.isPanelBack;
    super.onDisplay(record);
    this.m_param = record;
    const { view } = this;
    view.alpha = 0;
    Tween.to(view, { alpha: 1 }, 100);
    view.setPage('c_function', BACKGROUND_PAGES[record.tab] ?? 0);
    view.setPage('c_first', 0);
    view.getChild('btn_get').title = TemplateReader.getLanguageById(record.buyType === 0 ? AGAIN_TEXT : TEN_AGAIN_TEXT);
    this.updateCost();
    // The window of the previous hero is still visible when this event is sent, so the next one opens a moment later.
    GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, this, () => timer.callLater(this, this.nextCard));
    GameEventManager.on(
      GameEventType.REQUEST_FAILED,
      this,
      (code: number) => DRAWS.includes(code) && this.isWaiting && view.setPage('c_hide', DONE),
    );
    if (!back) this.gather(record.reward, record.gift);
    this.fill();
    if (back) {
      for (const [i, card] of this.cards.entries()) card.visible = i < this.m_aryItem.length;
      this.end();
    } else {
      QF_SoundManager.playOtherSound(DRAW_SOUND);
      this.open();
    }
    return true;
  }

  /** Draws the rewards again, because the data of new heroes may arrive after the rewards are shown. */
  protected override belongingsChanged(): void {
    this.updateCost();
    this.fillCards();
  }

  override onHide(): void {
    super.onHide();
    this.order = null;
    this.m_curState = PubShowState.NULL;
  }

  private get isWaiting(): boolean {
    return this.view.findController('c_hide')?.selectedIndex === WAITING;
  }

  private updateCost(): void {
    showDrawCost(this.view.getChild('com_cost_gold'), this.m_param.tab, this.m_param.buyType);
  }

  // Preparing the rewards

  /**
   * Shows at most `PLACES` rewards as cards. Further rewards, and rewards without a table row, appear only in the list
   * that opens after this window.
   */
  private fill(): void {
    this.m_curState = PubShowState.ITEM_FILLING;
    this.m_aryItem = this.m_param.reward
      .filter(({ itemType, itemId }) => TemplateReader.getTemplateById(tableOf(itemType), itemId))
      .slice(0, PLACES);
    this.view.setPage('c_hide', REVEALING);
    this.view.setPage('c_type', this.m_aryItem.length === 1);
    for (const card of this.cards) {
      card.visible = false;
      card.getTransition('ani_show').stop();
    }
    this.fillCards();
  }

  private fillCards(): void {
    for (const [i, drawn] of this.m_aryItem.entries()) fillCard(this.cards[i], drawn);
  }

  private open(): void {
    const { view } = this;
    const flash = view.getChild('mc_ani');
    const opening = view.getTransition('ani_recuit');
    opening.setHook(
      'change',
      Callback.of(null, () => {
        flash.visible = true;
        flash.setPlaySettings(
          0,
          -1,
          1,
          -1,
          Callback.of(null, () => {
            flash.visible = false;
            if (this.m_curState === PubShowState.ITEM_FILLING) this.reveal();
          }),
        );
      }),
    );
    opening.play();
  }

  // Showing the rewards one by one

  private reveal(): void {
    this.m_curState = PubShowState.ITEM_SHOW;
    const order = new RevealOrder(this.m_aryItem.length, {
      reveal: (entry) => this.revealCard(order, entry),
      openCard: (entry) => this.openCard(entry),
      end: () => this.end(),
    });
    this.order = order;
    timer.loop(MS_BETWEEN_CARDS, this, this.tick);
    this.tick();
  }

  private tick(): void {
    if (this.m_curState === PubShowState.HERO_SHOW && !this.order?.hasCard) this.m_curState = PubShowState.ITEM_SHOW;
    this.order?.tick();
  }

  private revealCard(order: RevealOrder, entry: number): void {
    const card = this.cards[entry];
    card.visible = true;
    const appear = card.getTransition('ani_show');
    const isUnit = this.m_aryItem[entry].itemType !== GameDataConfig.COST_TYPE_ITEM;
    appear.setHook(
      'card',
      Callback.of(null, () => isUnit && this.order === order && order.arrived(entry)),
    );
    appear.play(Callback.of(null, () => this.order === order && order.shown()));
  }

  /**
   * Opens the window that introduces a hero or troop type, and returns whether it opens. `owned` decides whether the
   * unit is new, because a draw can contain the same hero twice.
   */
  private openCard(entry: number): boolean {
    const { itemType, itemId, itemNum, owned } = this.m_aryItem[entry];
    const isNew = owned !== 1;
    const isTroop = itemType === GameDataConfig.COST_TYPE_ARMY;
    (isTroop ? CampLogic.getCampMap : HeroLogic.getHeroMap)[itemId] = isNew;
    const unit = isTroop
      ? { armyID: itemId }
      : { heroID: itemId, heroStar: itemType === GameDataConfig.COST_TYPE_HERO_STAR ? itemNum : 0 };
    // A window that fails to load counts as closed, so that the next one can open.
    const ended = Callback.of(this, (_card: unknown, isOpen: boolean) => isOpen || this.nextCard());
    const shown = openPanel(PanelManageIdx.COMMON_HERO_SHOW, { isNew, ...unit }, ended);
    if (shown) this.m_curState = PubShowState.HERO_SHOW;
    return shown;
  }

  private end(): void {
    timer.clear(this, this.tick);
    this.m_curState = PubShowState.END;
    this.view.setPage('c_hide', DONE);
    GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  }

  // Taps on the buttons

  private finish(): void {
    const { tab } = this.m_param;
    const { item, gift } = this.m_obtainData;
    this.m_obtainData = new ObtainItemDialogData();
    this.closeInterfaceAndRestore();
    if (item.length) {
      showRewards(
        item,
        { gift },
        Callback.of(null, () =>
          ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!.onCallbackClose(null, () =>
            PubLogic.isOpenPubWish(tab),
          ),
        ),
      );
    } else PubLogic.isOpenPubWish(tab);
    guideDone();
  }

  private drawAgain(): void {
    const { tab, buyType } = this.m_param;
    if (!PubLogic.isOpenPubWish(tab, true) && PubLogic.onBuyMB(tab, buyType)) this.view.setPage('c_hide', WAITING);
  }
}

function tableOf(type: number) {
  if (type === GameDataConfig.COST_TYPE_ITEM) return TemplateReader.ITEM;
  return type === GameDataConfig.COST_TYPE_ARMY ? TemplateReader.ARMY : TemplateReader.HERO;
}

function fillCard(card: Card, { itemType, itemId, itemNum }: Drawn): void {
  const light = card.getChild('lod_light');
  card.setPage('c_function', 0);
  card.setPage('c_state', 0);
  if (itemType === GameDataConfig.COST_TYPE_ITEM) {
    card.setPage('c_type', 1);
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)!;
    const grade = row.quality;
    light.url = `ui://Pub/img_tx${grade}`;
    light.color = ResConfig.getTxtQulityColor(grade);
    card.getChild('lod_bg').url = '';
    ComSlot.createEx(card.getChild('btn_item'), { type: itemType, itemID: itemId, itemValue: itemNum });
    card.getChild('text_itemname').text = row.name;
    showSouls(card, itemId, row.type, row.data);
    return;
  }
  const isTroop = itemType === GameDataConfig.COST_TYPE_ARMY;
  const grade =
    Number(
      isTroop
        ? TemplateReader.getTemplateById(TemplateReader.ARMY, itemId)?.quality
        : TemplateReader.getTemplateById(TemplateReader.HERO, itemId)?.potential,
    ) + 1;
  const uid = isTroop ? CampData.inst.getCamp(itemId)?.uid : HeroData.getHeroById(itemId)?.uid;
  ComHero.create({
    type: isTroop ? 3 : 1,
    com: card,
    resType: TAVERN_HALF,
    isUseDefaultPotential: true,
    isShowArmy: 0,
    ...(Number(uid) > 0 ? { heroUID: uid as number } : { heroID: itemId }),
  });
  card.setPage('c_type', 0);
  light.url = `ui://Pub/img_tx${grade}`;
  light.color = ResConfig.getTxtQulityColor(grade);
  card.getChild('text_name').color = ResConfig.getTxtQulityColor(grade);
}

/**
 * Shows how many of a hero's souls the player has and how many he needs: for the next star, or to get a hero that he
 * does not have.
 */
function showSouls(card: Card, itemId: number, type: number, data: string): void {
  const bar = card.getChild('com_bar');
  bar.visible = type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT;
  if (!bar.visible) return;
  const heroId = Number(data.split(':')[0]);
  const hero = HeroData.getHeroById(heroId);
  const held = CharData.getResValue(itemId);
  const highest = !!hero && hero.star >= GameDataConfig.HERO_STAR;
  const need = highest ? 1 : HeroData.getHeroUpSoulNum(heroId, !!hero);
  bar.max = need;
  bar.value = highest ? 1 : held;
  bar.getChild('title').text = highest ? 'MAX' : `${held}/${need}`;
  if (!highest && held >= need) card.setPage('c_state', hero ? (hero.star < OWNED_SOULS ? 1 : 0) : 2);
}
