import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import { fillPrizes, fillRewards } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityBinding } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf, tablesOf } from '../activityRows';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton, showCostOn } from '../stateButton';
import { timeLeft } from '../timeLeft';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import {
  type Holder,
  type LevelRow,
  levelsGained,
  openAwards,
  rewardsBetween,
  TASKS_ORDER,
  termsOf,
} from './warOrderRules';

const EXPERIENCE_TEXT = 108147;
const UNLOCK_FIRST_TEXT = 108142;
const OPENS_AT_TEXT = 108143;
const REWARDS_OF_TEXT = 108359;
const LEVELS_AT_ONCE_TEXT = 108161;
const HIGHEST_TEXT = 108511;
const USED_TEXT = 108178;
const PER_DAY = 1;
const NO_MORE_LEVELS_TEXT = 105234;
const MILESTONE = 2;
/** States of the reward window after the order was bought, without and with extra levels. */
const UNLOCKED = 4;
const UNLOCKED_WITH_LEVELS = 5;

/** Parts of the board. Each value is the id of the text on its tab. */
export enum WarOrderPart {
  LEVELS = 108517,
  SHOP = 108518,
  OFFERS = 108519,
}

interface Goods {
  id: number;
  warorderlv: number;
  price: string;
  time: number;
  type: number;
  rewards: string;
}

/** The contents of a war order: its levels, its shop if it has one, and the offers that unlock the paid rewards. */
export class WarOrderBoard {
  part = WarOrderPart.LEVELS;
  private cfgs: LevelRow[] = [];
  private lastHolder: Holder | null = null;
  private parts: WarOrderPart[] = [];
  /** Index to which the list of levels was scrolled. The list scrolls again when another reward can be claimed. */
  private aim = -1;

  constructor(
    private readonly view: UiComponent<'WarOrder/TaskWarOrder'>,
    private readonly binding: ActivityBinding,
    openMission: () => void,
  ) {
    const tabs = view.getChild('lst_type');
    tabs.on('clickitem', this, () => this.showPart(this.parts[tabs.selectedIndex]));
    view.getChild('btn_add').onClick(this, () => this.claim(0));
    const top = view.getChild('com_top');
    top.getChild('btn_mission').onClick(this, openMission);
    top.getChild('btn_lv').onClick(this, this.openBuy);
    const track = view.getChild('com_track');
    track.getChild('btn_buy').onClick(this, this.openPre);
    track.getChild('lst_rewards').scrollPane?.on('scroll', this, this.updateRight);
  }

  /** Resets the board when it opens, so that older changes are not shown as news. */
  reset(part: WarOrderPart): void {
    this.lastHolder = null;
    this.part = part;
    this.aim = -1;
  }

  tick(activity: ActivityInfo): void {
    this.view.getChild('com_top').getChild('text_time').text = timeLeft(activity);
  }

  private showPart(part: WarOrderPart): void {
    this.part = part;
    this.binding.update();
  }

  private openPre(): void {
    if (!this.lastHolder?.isBuy) this.showPart(WarOrderPart.OFFERS);
  }

  private claim(awardId: number): void {
    ActivityWarOrderLogic.sendGetRwdReq(this.binding.m_activityId, awardId);
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    this.cfgs = ActivityWarOrderLogic.levelRows(activity);
    const holder = ActivityWarOrderLogic.holderOf(activity);
    this.showNews(activity, holder);
    this.lastHolder = { ...holder, records: [...holder.records] };
    const waits = this.cfgs.some((row) => openAwards(row, holder).length);
    const goods = goodsOf(activity);
    this.parts = [
      WarOrderPart.LEVELS,
      ...(goods.length ? [WarOrderPart.SHOP] : []),
      ...(holder.isBuy ? [] : [WarOrderPart.OFFERS]),
    ];
    if (!this.parts.includes(this.part)) this.part = WarOrderPart.LEVELS;
    const tabs = view.getChild('lst_type');
    view.setPage('c_sale', holder.isBuy);
    tabs.setRenderer(this, (index: number, item: UiOf<'WarOrder/TaskWarOrder.lst_type_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(this.parts[index]);
      item.showRedPoint(!index && waits);
    });
    tabs.numItems = this.parts.length;
    tabs.selectedIndex = this.parts.indexOf(this.part);
    view.getChild('com_track').visible = this.part === WarOrderPart.LEVELS;
    view.getChild('com_goods').visible = this.part === WarOrderPart.SHOP;
    view.getChild('com_offers').visible = this.part === WarOrderPart.OFFERS;
    const claimAllButton = view.getChild('btn_add');
    claimAllButton.enabled = waits;
    claimAllButton.showRedPoint(waits);
    this.drawLevel(activity, holder.level);
    if (this.part === WarOrderPart.OFFERS) this.updatePart(activity, holder);
    else if (this.part === WarOrderPart.SHOP) this.updateRews(activity, goods, holder.level);
    else this.drawTrack(holder);
  }

  private drawLevel({ mapOtherInfo: { exp = 0 } }: ActivityInfo, level: number): void {
    const top = this.view.getChild('com_top');
    const next = this.cfgs.find(({ warlv }) => warlv === level + 1);
    top.getChild('text_lv').text = String(level);
    const bar = top.getChild('bar_lv');
    [bar.max, bar.value] = next ? [next.warexp, exp] : [1, 1];
    top.getChild('text_exp').text = next
      ? TemplateReader.getLanguageById(EXPERIENCE_TEXT, [exp, next.warexp])
      : TemplateReader.getLanguageById(Text.MAX);
  }

  private drawTrack(holder: Holder): void {
    const track = this.view.getChild('com_track');
    track.getChild('btn_buy').setPage('c_lock', !holder.isBuy);
    const list = track.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) =>
      this.updateRwds(item, this.cfgs[index], holder),
    );
    list.numItems = this.cfgs.length;
    const first = this.cfgs.findIndex((row) => openAwards(row, holder).length);
    const present = this.cfgs.findLastIndex(({ warlv }) => warlv <= holder.level);
    const aim = Math.max(first < 0 ? present : first, 0);
    if (aim !== this.aim) list.scrollToView(aim, false, true);
    this.aim = aim;
    this.updateRight();
  }

  private updateRwds(item: UiOf<'Activity/track_column'>, row: LevelRow, { records, level, isBuy }: Holder): void {
    const statusOf = (award: number, isOpen = true) =>
      records.includes(award) ? CLAIMED : isOpen && level >= row.warlv ? CLAIMABLE : WAITING;
    const free = 10 * row.id;
    const paid = 10 * row.id + 1;
    drawTrackStep(item, {
      title: TemplateReader.getLanguageById2(Text.LEVEL_IN_FULL, row.warlv),
      free: row.freerewards,
      paid: row.payrewards,
      freeStatus: statusOf(free),
      paidStatus: statusOf(paid, isBuy),
      claimFree: () => this.claim(free),
      claimPaid: () => this.claim(paid),
      refuse(isPaid) {
        if (isPaid && !isBuy) prompt(UNLOCK_FIRST_TEXT);
        else prompt(TemplateReader.getLanguageById2(OPENS_AT_TEXT, row.warlv));
      },
    });
  }

  /** Shows the rewards of the next milestone (a row of type `MILESTONE`) beyond the visible part of the list. */
  private updateRight(): void {
    const track = this.view.getChild('com_track');
    const list = track.getChild('lst_rewards');
    const column = list.roomFor(1).width + list.columnGap;
    const lastSeen = Math.floor(((list.scrollPane?.posX ?? 0) + list.width - column / 2) / column);
    const milestones = this.cfgs.filter(({ type }) => type === MILESTONE);
    const next = milestones.find((row) => this.cfgs.indexOf(row) > lastSeen) ?? milestones.at(-1);
    const box = track.getChild('com_next');
    box.visible = !!next;
    if (!next) return;
    const isTaken = (award: number) => !!this.lastHolder?.records.includes(award);
    box.getChild('text_title2').text = TemplateReader.getLanguageById2(REWARDS_OF_TEXT, next.warlv);
    const free = box.getChild('com_best');
    free.visible = !!next.freerewards;
    if (next.freerewards) ComSlot.setComSlot(free, next.freerewards).setReceive(isTaken(10 * next.id));
    fillPrizes(box.getChild('lst_rewardshow'), next.payrewards, isTaken(10 * next.id + 1));
  }

  private updateRews({ mapItem }: ActivityInfo, goods: readonly Goods[], level: number): void {
    const list = this.view.getChild('com_goods').getChild('lst_rew');
    list.setRenderer(this, (index: number, item: UiOf<'WarOrder/CrossWar_type2.lst_rew_item'>) => {
      const { id, warorderlv, price, time, type, rewards } = goods[index];
      const purchasesLeft = mapItem.get(id)?.leftNum ?? 0;
      const state = level < warorderlv ? WAITING : purchasesLeft > 0 ? CLAIMABLE : CLAIMED;
      item.name = `goods_${id}`;
      item.setPage('c_state', state);
      ComSlot.setComSlot(item.getChild('com_slot_item'), rewards);
      item.getChild('title').text = itemRow(Number(rewards.split(':')[1]))?.name ?? '';
      item.getChild('text_level').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, warorderlv);
      const used = type === PER_DAY ? Text.TODAY_OF : USED_TEXT;
      item.getChild('text_paytime').text = TemplateReader.getLanguageById2(used, time - purchasesLeft, time);
      const button = item.getChild('btn_buy');
      button.enabled = state === CLAIMABLE;
      showCostOn(button, price);
      button.offAll(this);
      button.onClick(this, this.doExchange, [goods[index]]);
    });
    list.numItems = goods.length;
  }

  private doExchange({ id, rewards, price }: Goods): void {
    if (payOrSource(price)) ActivityLogic.sendGetReward(this.binding.m_activityId, id, rewards, price);
  }

  private updatePart({ activityId, temActivityDefine: define }: ActivityInfo, { level }: Holder): void {
    const offers = this.view.getChild('com_offers');
    const shown = showcase(this.cfgs);
    const terms = termsOf(define.id);
    const gained = levelsGained(this.cfgs, level, numberSetting(terms.levelsWithOrder));
    const levels = gained
      ? TemplateReader.getLanguageById2(LEVELS_AT_ONCE_TEXT, gained)
      : TemplateReader.getLanguageById(HIGHEST_TEXT);
    [offers.getChild('n1'), offers.getChild('com_high')].forEach((offer, at) => {
      offer.setPage('c_state', at);
      fillRewards(offer.getChild('lst_rewardshow'), shown);
      offer.getChild('text_lv').text = at ? levels : '';
      const sale = { product: terms.offers[at], ext: String(activityId), taken: Text.SOLD_OUT };
      drawSaleButton(offer.getChild('btn_buy'), at && !gained ? CLAIMED : WAITING, sale);
    });
  }

  private openBuy(): void {
    const { activity, m_activityId: activityId } = this.binding;
    if (!activity) return;
    const { level = 0, buyLv = 0 } = activity.mapOtherInfo;
    if (ActivityWarOrderLogic.getMaxLv(activityId) <= level) prompt(HIGHEST_TEXT);
    else if (numberSetting(termsOf(activity.temActivityDefine.id).levelsForGold) <= buyLv) prompt(NO_MORE_LEVELS_TEXT);
    else openPanel(PanelManageIdx.ACTIVITY_WARORDER_BUY, { tab: activityId });
  }

  /**
   * Shows what the player has unlocked since the last refresh. A player without the order sees the paid rewards after
   * he has claimed a free reward from a row marked with `exhibition`.
   */
  private showNews({ activityId }: ActivityInfo, { level, isBuy, records }: Holder): void {
    const { lastHolder: last } = this;
    if (!last) return;
    if (isBuy && !last.isBuy) {
      const cState = level === last.level ? UNLOCKED : UNLOCKED_WITH_LEVELS;
      const paid = this.cfgs.filter(({ warlv }) => warlv <= level).map((row) => ({ ...row, freerewards: '' }));
      showRewards(mergeDrop(splitList(rewardsBetween(paid, 0, level, true))), {
        cState,
        param: `${last.level},${level}`,
      });
    } else if (!isBuy) {
      const taken = records.filter((record) => !last.records.includes(record)).map((record) => Math.floor(record / 10));
      const show = () => void openPanel(PanelManageIdx.ACTIVITY_WARORDER_TIP, { tab: activityId });
      // Wait until the player has closed the window with the claimed reward.
      if (this.cfgs.some(({ id, exhibition }) => exhibition && taken.includes(id)))
        GameEventManager.once(GameEventType.COMMON_OBTAINITEM_ONHIDE, this.binding, show);
    }
  }
}

/** Goods in the shop of a war order. In the war order of the task window, the second table contains tasks instead. */
function goodsOf(activity: ActivityInfo): Goods[] {
  const table = tablesOf(activity)[1];
  return table && activity.temActivityDefine.id !== TASKS_ORDER ? rowsOf<Goods>(table) : [];
}

/** The paid rewards that the offers display, from the rows marked with `exhibition`. */
export function showcase(rows: readonly LevelRow[]): string {
  return mergeDrop(rows.filter(({ exhibition }) => exhibition).flatMap(({ payrewards }) => splitList(payrewards)));
}

/** Combines equal items, and sorts them by quality, the best first. */
export function mergeDrop(entries: readonly string[]): string {
  const idOf = (entry: string) => Number(entry.split(':')[1]);
  const quality = (entry: string) => itemRow(idOf(entry))?.quality ?? 0;
  return ComFunConfig.combineAry(entries)
    .sort((a, b) => quality(b) - quality(a) || idOf(b) - idOf(a))
    .join(',');
}
