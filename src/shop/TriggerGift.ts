import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { clearHeroPortrait } from '../core/heroPortrait';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiLabel } from '../engine/ui/UiLabel';
import type { UiList } from '../engine/ui/UiList';
import type { UiButton } from '../engine/ui/UiButton';
import { itemRow } from '../items/itemRow';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { PackChoices, PackLayout } from '../ui/widgets/PackChoices';
import { CommonGiftDetailLogic } from './CommonGiftDetailLogic';
import { GiftShowcase, showGiftDetail } from './GiftShowcase';
import { RechargeLogic } from './RechargeLogic';
import type { TriggerGiftItem, TriggerGiftItemID } from './TriggerGiftItem';
import { TriggerGiftLogic } from './TriggerGiftLogic';

const BACKGROUNDS = ['act_pay_gift_bg', 'act_pay_gift_bg2', 'act_pay', 'act_pay'];
const UNNAMED = '优惠礼包';
const SEVERAL = 2;
const WITH_CHOICE = 3;
/** Value for `PackChoices`: the reward choices of a pack are drawn on a dark background. */
const DARK = 1;
const GLOW = 'ui://UIAni/ani_potential';
const { ColorGoldSwitchType_DEFAULT: FOR_MONEY } = ColorGoldSwitchType;

type PackRow = UiOf<'PayGift/PayGift.lst_rewards2_item'>;

/** Window with packs that are offered for a limited time, with a tab for each group. */
export class TriggerGift extends QF_Window<'PayGift/PayGift'> {
  /** Uid of the selected group. An index would not do, because it changes when groups appear or end. */
  private groupUid = 0;
  private readonly showcase = new GiftShowcase(this.view.getChild('com_show'));
  /** Reward choices of a pack that is shown alone. */
  private readonly choice = new PackChoices(PackLayout.MIDDLE, DARK);
  /** Reward choices of the packs in a list of several packs. */
  private readonly choices = new PackChoices(PackLayout.LEFT, DARK);

  constructor() {
    super('PayGift/PayGift');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawTab);
    view.getChild('lst_tab').on('clickitem', this, this.openTab);
    view.getChild('lst_rewards2').setRenderer(this, this.drawPack);
    view.getChild('btn_close').onClick(this, this.flyAway);
    view
      .getChild('btn_jump')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 1, selectID: this.offer!.aryItem[0].row.spine }),
      );
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (SysGameConfig.GUIDE_OPEN_INNOTIME) return false;
    TriggerGiftLogic.inst.updateList();
    const groups = TriggerGiftLogic.inst.m_aryItem;
    if (!groups.length) return false;
    super.onDisplay(record);
    this.showcase.chooseFeatured();
    this.groupUid = (groups[record?.tab ?? 0] ?? groups[0]).uid;
    this.update();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.TRIGGER_GIFT_UPDATE, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.choice.redraw();
    this.choices.redraw();
  }

  private get offer(): TriggerGiftItem | undefined {
    return TriggerGiftLogic.inst.m_aryItem.find(({ uid }) => uid === this.groupUid);
  }

  private tick(): void {
    const count = TriggerGiftLogic.inst.m_aryItem.length;
    TriggerGiftLogic.inst.updateList();
    if (count !== TriggerGiftLogic.inst.m_aryItem.length) {
      this.update();
      GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
    } else if (this.offer) this.showTime(this.offer);
  }

  private showTime(group: TriggerGiftItem): void {
    const left = ComFunConfig.frameTime(group.getRemainingTime());
    for (const name of ['text_time', 'text_time2', 'text_time4'] as const) this.view.getChild(name).text = left;
  }

  private update(): void {
    const groups = TriggerGiftLogic.inst.m_aryItem;
    const group = this.offer ?? groups[0];
    if (!group) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.groupUid = group.uid;
    TriggerGiftLogic.inst.openTriggerGift(group.uid);
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = groups.length;
    tabs.selectedIndex = groups.indexOf(group);
    tabs.scrollToView(tabs.selectedIndex);
    this.draw(group);
    this.showTime(group);
  }

  private drawTab(index: number, tab: UiOf<'PayGift/PayGift.lst_tab_item'>): void {
    tab.getChild('title').text = nameOf(TriggerGiftLogic.inst.m_aryItem[index]);
    tab.setPage('c_style', index % 2);
  }

  private openTab(tab: UiComponent): void {
    this.groupUid =
      TriggerGiftLogic.inst.m_aryItem[this.view.getChild('lst_tab').itemIndexOf(tab)]?.uid ?? this.groupUid;
    this.update();
    for (const name of ['lst_rewards', 'lst_rewards2'] as const) this.view.getChild(name).scrollToView(0);
  }

  private draw(group: TriggerGiftItem): void {
    const { view } = this;
    const [first] = group.aryItem;
    const gift = first.row;
    const page = group.aryItem.length > 1 ? SEVERAL : gift.c_tab;
    view.setPage('cState', gift.type_ui);
    view.setPage('c_tab', page);
    view.setPage('c_cost', CharData.isColorGoldSwitch(FOR_MONEY, gift.id));
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg(BACKGROUNDS[page]);
    view.getChild('lod_bg2').url = ResConfig.getActivityOpenBg(BACKGROUNDS[1]);
    view.getChild('text_name').text = nameOf(group);
    this.showcase.show(gift);
    const hero = view.getChild('lod_hero');
    hero.visible = false;
    if (!gift.c_controller && gift.spine) ComFunConfig.createHeroSpineAni(hero, null, gift.spine);
    else clearHeroPortrait(hero);
    if (page === SEVERAL) {
      view.getChild('lst_rewards2').numItems = group.aryItem.length;
      return;
    }
    view.getChild('text_banner').text = ComFunConfig.formate(gift.banner, gift.zlup);
    for (const name of ['text_discount', 'text_discount2'] as const) view.getChild(name).text = `${gift.discount}%`;
    view.getChild('lod_banner1').url = gift.type_ui ? ResConfig.getTriggerGift(gift.spine) : '';
    view.getChild('lod_banner2').url = gift.type_ui ? ResConfig.getTriggerGift(gift.banner_icon) : '';
    const rewards = LegionLogic.screenRewardByLegion(gift.rewards);
    const place = view.getChild('com_choose');
    if (page === WITH_CHOICE) this.choice.showForSale(place, first.uid, rewards);
    else fillGlowing(view.getChild('lst_rewards'), rewards);
    view.getChild('text_oldpirce').text = gift.old_pirce;
    showPrice(first, view.getChild('lbl_cost'), view.getChild('btn_buy'));
    const buy = view.getChild('btn_buy');
    buy.offAll(this);
    buy.onClick(this, () =>
      this.buy(first, (order) => (page === WITH_CHOICE ? this.choice.paymentText(place, order) : order)),
    );
    const detail = view.getChild('btn_add');
    detail.visible = CommonGiftDetailLogic.inst.getInitData(gift.rewards).length > 0;
    detail.offAll(this);
    detail.onClick(this, () => showGiftDetail(gift.rewards));
  }

  private drawPack(index: number, item: PackRow): void {
    const pack = this.offer!.aryItem[index];
    const gift = pack.row;
    const [, boxes] = gift.rewards.split('|');
    item.setPage('c_btn', pack.isBought);
    item.setPage('c_type', boxes ? 1 : 0);
    item.getChild('title').text = gift.type1;
    item.getChild('text_discounticon').text = `${gift.discount}%`;
    item.getChild('text_price').text = gift.old_pirce;
    const place = item.getChild('com_chosse');
    if (!boxes) fillGlowing(item.getChild('lst_item'), LegionLogic.screenRewardByLegion(gift.rewards));
    else if (pack.isBought) this.choices.showBought(place, gift.rewards, pack.extraItem);
    else this.choices.showForSale(place, pack.uid, gift.rewards);
    const button = item.getChild('btn_buy');
    showPrice(pack, item.getChild('lbl_cost'), button);
    button.offAll(this);
    button.onClick(this, () => this.buy(pack, (order) => (boxes ? this.choices.paymentText(place, order) : order)));
  }

  /** Starts the payment. The pack counts as bought when the server confirms it. */
  private buy({ uid, id, row }: TriggerGiftItemID, withChoices: (order: string) => string | null): void {
    const ext = this.offer?.getRemainingTime() ? withChoices(String(uid)) : null;
    if (ext !== null) RechargeLogic.sendPlayerRechargeReq({ id: row.rechargeid, ext, payGiftId: id });
  }

  private flyAway(): void {
    const icon = ManageBasis.classes.FunctionIcon._inst?.getBtn('triggerGift') ?? null;
    if (icon) this.playHideAnim2(0, icon);
    else this.closeInterfaceAndRestore();
  }
}

const nameOf = (group: TriggerGiftItem) => group.plan?.tabname || UNNAMED;

function showPrice({ row }: TriggerGiftItemID, label: UiLabel, button: UiButton): void {
  const product = TemplateReader.getTemplateById(TemplateReader.RECHARGE, row.rechargeid);
  button.title = `${product?.symbol ?? ''}${product?.num ?? ''}`;
  CharData.updateColorGoldLabel(FOR_MONEY, row.id, label, Number(/[\d.]+/.exec(row.old_pirce)?.[0] ?? 0));
  CharData.updateColorGoldButton(FOR_MONEY, row.id, button, product?.num);
}

function fillGlowing(list: UiList, rewards: string): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) => {
    ComSlot.setComSlot(slot, entries[index]).setOnClick(false);
    const glow = slot.findChild('lod_ani');
    if (glow) glow.url = GLOW;
    slot.offAll(list);
    slot.onClick(list, () => showThing(entries[index]));
  };
  list.numItems = entries.length;
}

/** Opens details of a reward. For a troop type, or an item that gives one, the troop type itself is shown. */
function showThing(entry: string): void {
  const [type, id] = entry.split(':').map(Number);
  const item = type === GameDataConfig.COST_TYPE_ITEM ? itemRow(id) : undefined;
  const called = item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT ? Number(item.data) : 0;
  const troop = type === GameDataConfig.COST_TYPE_ARMY ? id : called;
  if (troop) openPanel(PanelManageIdx.CAMP_SHARE, { id: troop, isPreview: true });
  else ComSlot.ShowItemInfo(type, id);
}
