import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { QF_Window } from '../../ui/framework/QF_Window';
import { TriggerPacks } from './TriggerPacks';
import { GiftShowcase, type GiftRow } from './GiftShowcase';
import type { TriggerGiftItem } from './TriggerGiftItem';
import { TriggerGiftLogic } from './TriggerGiftLogic';

const DEFAULT_GROUP_NAME = '优惠礼包';

/** Pages of the controller "c_tab". The column `c_tab` contains the page of a pack that is shown alone. */
enum Layout {
  REWARDS,
  REWARDS_ON_SECOND_BACKGROUND,
  SEVERAL_PACKS,
  REWARD_CHOICES,
}
const SECOND_BACKGROUND = 'act_pay_gift_bg2';
const BACKGROUNDS: Record<Layout, string> = {
  [Layout.REWARDS]: 'act_pay_gift_bg',
  [Layout.REWARDS_ON_SECOND_BACKGROUND]: SECOND_BACKGROUND,
  [Layout.SEVERAL_PACKS]: 'act_pay',
  [Layout.REWARD_CHOICES]: 'act_pay',
};
/** `type` with which the window of heroes and troop types opens at a troop type. */
const TROOP_TYPES = 1;
/** Products for money. Some servers sell them for colour gold instead. */
const { ColorGoldSwitchType_DEFAULT: MONEY_PRODUCTS } = ColorGoldSwitchType;

/**
 * Window with packs that are offered for a limited time. Packs come in groups, and each group has a tab. `update` shows
 * the selected group: a list of its packs, or the details of its only pack. `TriggerPacks` draws and sells them.
 *
 * A purchase changes nothing here. When the server confirms it, `TriggerGiftLogic` marks the pack as bought, and its
 * event calls `update`.
 */
export class TriggerGift extends QF_Window<'PayGift/PayGift'> {
  /** Uid of the selected group. An index would not do, because it changes when groups appear or end. */
  private groupUid = 0;
  private readonly showcase = new GiftShowcase(this.view.getChild('com_show'));
  private readonly packs = new TriggerPacks(this.view, () => this.shownGroup);

  constructor() {
    super('PayGift/PayGift');
    const { view } = this;
    view.getChild('lst_tab').setRenderer(this, this.drawTab);
    view.getChild('lst_tab').on('clickitem', this, this.openTab);
    view.getChild('btn_close').onClick(this, this.flyAway);
    view
      .getChild('btn_jump')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, { type: TROOP_TYPES, selectID: this.shownGroup!.aryItem[0].row.spine }),
      );
  }

  /** Shows the group with index `record.tab`. Does not open during the tutorial, or if nothing is on offer. */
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

  /** Shows the selected group or, if it has ended, the first one. Closes the window after the last group. */
  private update(): void {
    const groups = TriggerGiftLogic.inst.m_aryItem;
    const group = this.shownGroup ?? groups[0];
    if (!group) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.groupUid = group.uid;
    // Marks the groups as seen, so that this window does not open by itself for them.
    TriggerGiftLogic.inst.openTriggerGift();
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = groups.length;
    tabs.selectedIndex = groups.indexOf(group);
    tabs.scrollToView(tabs.selectedIndex);
    this.drawGroup(group);
    this.showTime(group);
  }

  private get shownGroup(): TriggerGiftItem | undefined {
    return TriggerGiftLogic.inst.m_aryItem.find(({ uid }) => uid === this.groupUid);
  }

  /** Shows a group: a list of its packs, or the details of its only pack. */
  private drawGroup(group: TriggerGiftItem): void {
    const { view } = this;
    const { aryItem: packs } = group;
    const [firstPack] = packs;
    const gift = firstPack.row;
    const { c_tab: layoutOfSinglePack, type_ui: bannerStyle } = gift;
    const layout: Layout = packs.length > 1 ? Layout.SEVERAL_PACKS : layoutOfSinglePack;
    const costsColourGold = CharData.isColorGoldSwitch(MONEY_PRODUCTS, gift.id);
    view.setPage('cState', bannerStyle);
    view.setPage('c_tab', layout);
    view.setPage('c_cost', costsColourGold);
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg(BACKGROUNDS[layout]);
    view.getChild('lod_bg2').url = ResConfig.getActivityOpenBg(SECOND_BACKGROUND);
    view.getChild('text_name').text = nameOf(group);
    this.showcase.show(gift);
    this.drawHero(gift);
    if (layout === Layout.SEVERAL_PACKS) view.getChild('lst_rewards2').numItems = packs.length;
    else this.packs.drawSinglePack(firstPack, layout === Layout.REWARD_CHOICES);
  }

  /** Shows the hero beside a gift, unless its pictures are in the showcase. */
  private drawHero(gift: GiftRow): void {
    const hero = this.view.getChild('lod_hero');
    hero.visible = false;
    const usesShowcase = !!gift.c_controller;
    if (!usesShowcase && gift.spine) ComFunConfig.createHeroSpineAni(hero, null, gift.spine);
    else clearHeroPortrait(hero);
  }

  private drawTab(index: number, tab: UiOf<'PayGift/PayGift.lst_tab_item'>): void {
    tab.getChild('title').text = nameOf(TriggerGiftLogic.inst.m_aryItem[index]);
    tab.setPage('c_style', index % 2);
  }

  private openTab(tab: UiComponent): void {
    const index = this.view.getChild('lst_tab').itemIndexOf(tab);
    this.groupUid = TriggerGiftLogic.inst.m_aryItem[index]?.uid ?? this.groupUid;
    this.update();
    for (const name of ['lst_rewards', 'lst_rewards2'] as const) this.view.getChild(name).scrollToView(0);
  }

  /** Called every second: shows the time that is left. Groups whose time is over disappear. */
  private tick(): void {
    const groupCount = TriggerGiftLogic.inst.m_aryItem.length;
    TriggerGiftLogic.inst.updateList();
    const hasGroupEnded = groupCount !== TriggerGiftLogic.inst.m_aryItem.length;
    // Calls `update`, and removes the group from the main interface.
    if (hasGroupEnded) GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
    else if (this.shownGroup) this.showTime(this.shownGroup);
  }

  private showTime(group: TriggerGiftItem): void {
    const left = ComFunConfig.frameTime(group.getRemainingTime());
    for (const name of ['text_time', 'text_time2', 'text_time4'] as const) this.view.getChild(name).text = left;
  }

  protected override belongingsChanged(): void {
    this.packs.redrawChoices();
  }

  /** Closes the window, which flies to its icon on the main interface. */
  private flyAway(): void {
    const icon = ManageBasis.classes.FunctionIcon._inst?.getBtn('triggerGift') ?? null;
    if (icon) this.playHideAnim2(0, icon);
    else this.closeInterfaceAndRestore();
  }
}

const nameOf = (group: TriggerGiftItem) => group.plan?.tabname || DEFAULT_GROUP_NAME;
