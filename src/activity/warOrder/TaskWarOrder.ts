import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { Page } from '../../ui/framework/Page';
import type { TaskDlgData } from '../../tasks/TaskDlgData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import { ActivityBinding, type ActivityView } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { getDataByDefineID } from '../heldActivities';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton } from '../stateButton';
import { timeLeft } from '../timeLeft';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { type Holder, type LevelRow, openAwards, rewardsBetween } from './warOrderRules';

const WAR_ORDER = 100;
const TAB_TITLES = [108517, 108519] as const;
const EXPERIENCE = 108147;
const REWARDS_OF = 108359;
const LEVELS_AT_ONCE = 108161;
const HIGHEST = 108511;
const NO_MORE_LEVELS = 105234;
const MILESTONE = 2;
const COLUMN = 134;
/** The reward screen tells that the order is unlocked, or that levels came with it. */
const [UNLOCKED, UNLOCKED_WITH_LEVELS] = [4, 5];
const OFFERS = [GameDataConfig.RECHARGE_ID_2130098, GameDataConfig.RECHARGE_ID_2130128];

/** The war order, a page of the task window: a track of levels, and the offers that open its second line. */
export class TaskWarOrder extends Page<'WarOrder/TaskWarOrder'> implements ActivityView {
  private readonly binding = new ActivityBinding(this);
  private rows: LevelRow[] = [];
  private last: Holder | null = null;
  /** The offers show instead of the track. */
  private isShop = false;

  constructor() {
    super('WarOrder/TaskWarOrder');
    const { view } = this;
    const tabs = view.getChild('lst_type');
    tabs.on('clickitem', this, () => {
      this.isShop = tabs.selectedIndex === 1;
      this.binding.update();
    });
    view.getChild('btn_add').onClick(this, () => this.claim(0));
    const top = view.getChild('com_top');
    top.getChild('btn_mission').onClick(this, () => void openPanel(PanelManageIdx.TASK_DLG, { taskType: 0, tab2: 1 }));
    top.getChild('btn_lv').onClick(this, this.buyLevels);
    const track = view.getChild('com_track');
    track.getChild('btn_buy').onClick(this, this.showOffers);
    track.getChild('lst_rewards').scrollPane?.on('scroll', this, this.showMilestone);
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(null);
    this.last = null;
    this.isShop = Number(record?.tab2) === 1;
    return this.binding.open(getDataByDefineID(WAR_ORDER)?.activityId ?? 0);
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }

  leave(): void {}

  tick(activity: ActivityInfo): void {
    this.view.getChild('com_top').getChild('text_time').text = timeLeft(activity);
  }

  private claim(awardId: number): void {
    ActivityWarOrderLogic.sendGetRwdReq(this.binding.activityId, awardId);
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    this.rows = ActivityWarOrderLogic.levelRows(activity);
    const holder = ActivityWarOrderLogic.holderOf(activity);
    this.tellNews(activity, holder);
    this.last = { ...holder, records: [...holder.records] };
    const waits = this.rows.some((row) => openAwards(row, holder).length);
    const tabs = view.getChild('lst_type');
    view.setPage('c_sale', holder.isBuy ? 1 : 0);
    if (holder.isBuy) this.isShop = false;
    tabs.setRenderer(this, (index: number, item: UiOf<'WarOrder/TaskWarOrder.lst_type_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(TAB_TITLES[index]);
      item.showRedPoint(!index && waits);
    });
    tabs.numItems = holder.isBuy ? 1 : TAB_TITLES.length;
    tabs.selectedIndex = Number(this.isShop);
    view.getChild('com_track').visible = !this.isShop;
    view.getChild('com_offers').visible = this.isShop;
    const all = view.getChild('btn_add');
    all.enabled = waits;
    all.showRedPoint(waits);
    this.drawLevel(activity, holder.level);
    if (this.isShop) this.drawOffers();
    else this.drawTrack(holder);
  }

  private drawLevel({ mapOtherInfo: { exp = 0 } }: ActivityInfo, level: number): void {
    const top = this.view.getChild('com_top');
    const next = this.rows.find(({ warlv }) => warlv === level + 1);
    top.getChild('text_lv').text = String(level);
    const bar = top.getChild('bar_lv');
    [bar.max, bar.value] = next ? [next.warexp, exp] : [1, 1];
    top.getChild('text_exp').text = next
      ? TemplateReader.getLanguageById(EXPERIENCE, [exp, next.warexp])
      : TemplateReader.getLanguageById(Text.MAX);
  }

  private drawTrack(holder: Holder): void {
    const track = this.view.getChild('com_track');
    track.getChild('btn_buy').setPage('c_lock', holder.isBuy ? 0 : 1);
    const list = track.getChild('lst_rewards');
    const statusOf = ({ warlv }: LevelRow, award: number, isOpen = true) =>
      holder.records.includes(award) ? CLAIMED : isOpen && holder.level >= warlv ? CLAIMABLE : WAITING;
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) => {
      const row = this.rows[index];
      drawTrackStep(item, {
        title: TemplateReader.getLanguageById2(Text.LEVEL_IN_FULL, row.warlv),
        free: row.freerewards,
        paid: row.payrewards,
        freeStatus: statusOf(row, 10 * row.id),
        paidStatus: statusOf(row, 10 * row.id + 1, holder.isBuy),
        claimFree: () => this.claim(10 * row.id),
        claimPaid: () => this.claim(10 * row.id + 1),
      });
    });
    const isNew = !list.numItems;
    list.numItems = this.rows.length;
    const first = this.rows.findIndex((row) => openAwards(row, holder).length);
    const present = this.rows.findLastIndex(({ warlv }) => warlv <= holder.level);
    if (isNew) list.scrollToView(Math.max(first < 0 ? present : first, 0), false, true);
    this.showMilestone();
  }

  /** The next milestone that the track does not show yet. */
  private showMilestone(): void {
    const track = this.view.getChild('com_track');
    const list = track.getChild('lst_rewards');
    const lastSeen = Math.floor(((list.scrollPane?.posX ?? 0) + list.width - COLUMN / 2) / COLUMN);
    const milestones = this.rows.filter(({ type }) => type === MILESTONE);
    const next = milestones.find((row) => this.rows.indexOf(row) > lastSeen) ?? milestones.at(-1);
    const box = track.getChild('com_next');
    box.visible = !!next;
    if (!next) return;
    const isTaken = (award: number) => !!this.last?.records.includes(award);
    box.getChild('text_title2').text = TemplateReader.getLanguageById2(REWARDS_OF, next.warlv);
    const free = box.getChild('com_best');
    free.visible = !!next.freerewards;
    if (next.freerewards) ComSlot.setComSlot(free, next.freerewards).setReceive(isTaken(10 * next.id));
    const paid = splitList(next.payrewards);
    const slots = box.getChild('lst_rewardshow');
    slots.itemRenderer = (index: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, paid[index]).setReceive(isTaken(10 * next.id + 1));
    slots.numItems = paid.length;
  }

  private drawOffers(): void {
    const offers = this.view.getChild('com_offers');
    const shown = showcase(this.rows);
    [offers.getChild('n1'), offers.getChild('com_high')].forEach((offer, at) => {
      offer.setPage('c_state', at);
      fillRewards(offer.getChild('lst_rewardshow'), shown);
      const levels = numberSetting(Setting.LEVELS_WITH_ORDER);
      offer.getChild('text_lv').text = at ? TemplateReader.getLanguageById2(LEVELS_AT_ONCE, levels) : '';
      const ext = String(this.binding.activityId);
      drawSaleButton(offer.getChild('btn_buy'), WAITING, { product: OFFERS[at], ext });
    });
  }

  private showOffers(): void {
    if (this.last?.isBuy) return;
    this.isShop = true;
    this.binding.update();
  }

  private buyLevels(): void {
    const { activity, activityId } = this.binding;
    if (!activity) return;
    const { level = 0, buyLv = 0 } = activity.mapOtherInfo;
    if (ActivityWarOrderLogic.getMaxLv(activityId) <= level) prompt(HIGHEST);
    else if (numberSetting(Setting.LEVELS_FOR_GOLD) <= buyLv) prompt(NO_MORE_LEVELS);
    else openPanel(PanelManageIdx.ACTIVITY_WARORDER_BUY, { tab: activityId });
  }

  /** What has been unlocked since the last look; who takes a great free reward is told what he misses. */
  private tellNews({ activityId }: ActivityInfo, { level, isBuy, records }: Holder): void {
    const { last } = this;
    if (!last) return;
    if (isBuy && !last.isBuy) {
      const cState = level === last.level ? UNLOCKED : UNLOCKED_WITH_LEVELS;
      const paid = this.rows.filter(({ warlv }) => warlv <= level).map((row) => ({ ...row, freerewards: '' }));
      showRewards(rewardsBetween(paid, 0, level, true), { cState, param: `${last.level},${level}` });
    } else if (!isBuy) {
      const taken = records.filter((record) => !last.records.includes(record)).map((record) => Math.floor(record / 10));
      if (this.rows.some(({ id, exhibition }) => exhibition && taken.includes(id)))
        openPanel(PanelManageIdx.ACTIVITY_WARORDER_TIP, { tab: activityId });
    }
  }
}

/** The rewards that are shown off, each thing once, the best first. */
export function showcase(rows: readonly LevelRow[]): string {
  const sums = new Map<string, number>();
  for (const entry of rows.filter(({ exhibition }) => exhibition).flatMap(({ payrewards }) => splitList(payrewards))) {
    const [type, id, count] = entry.split(':');
    sums.set(`${type}:${id}`, (sums.get(`${type}:${id}`) ?? 0) + Number(count));
  }
  const idOf = (key: string) => Number(key.split(':')[1]);
  const quality = (key: string) => itemRow(idOf(key))?.quality ?? 0;
  return [...sums]
    .sort(([a], [b]) => quality(b) - quality(a) || idOf(b) - idOf(a))
    .map((entry) => entry.join(':'))
    .join(',');
}
