import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ActivityCultivateLogic, FREE, PAID } from '../ActivityCultivateLogic';
import { CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton } from '../stateButton';

const STAGE_TEXT = 108363;
const TOTAL_TEXT = 108356;
const MISSED_TEXT = 108357;
const UNLOCK_FIRST_TEXT = 108367;

/** Diligence tracks: rewards for things that the player does often, in several stages. */
export class ActivityDiligence extends ActivityPage<'Activity/Diligence'> {
  protected override readonly background = 'camp';
  protected override readonly hero = 1005;
  private type = 0;
  private tab = 0;
  /** Whether a stage of the track is selected, by the player or because it has a reward to claim. */
  private isTabChosen = false;
  /**
   * Track, stage and claimable reward to which the list was scrolled last. The list scrolls again when one of them
   * changes.
   */
  private aim = '';

  constructor() {
    super('Activity/Diligence', [GameEventType.CULTIVATE_INIT, GameEventType.CULTIVATE_UPDATE]);
    const { view } = this;
    view.getChild('lst_type').on('clickitem', this, this.sltType);
    view.getChild('lst_class').on('clickitem', this, this.sltClass);
  }

  private sltType(): void {
    this.type = ActivityCultivateLogic.openTypes()[this.view.getChild('lst_type').selectedIndex].id;
    this.isTabChosen = false;
    this.binding.update();
  }

  private sltClass(): void {
    this.tab = this.view.getChild('lst_class').selectedIndex + 1;
    this.isTabChosen = true;
    this.binding.update();
  }

  override onDisplay(record: ActivityParam): boolean {
    [this.type, this.isTabChosen, this.aim] = [record.tab, false, ''];
    const isShown = super.onDisplay(record);
    ActivityCultivateLogic.sendCultivateGetReq(0, 0);
    return isShown;
  }

  refresh(): void {
    const { view } = this;
    const types = ActivityCultivateLogic.openTypes();
    const road = types.find(({ id }) => id === this.type) ?? types[0];
    view.getChild('com_road').visible = !!road;
    if (!road) return;
    this.type = road.id;
    const list = view.getChild('lst_type');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/Diligence.lst_type_item'>) => {
      item.getChild('title').text = types[index].tab;
      item.showRedPoint(ActivityCultivateLogic.getTypeRed(types[index].id));
    });
    list.numItems = types.length;
    list.selectedIndex = types.indexOf(road);
    this.updateClass();
    this.drawRoad(road);
  }

  /** Draws the open stages of the track. */
  private updateClass(): void {
    const { type } = this;
    const stages = ActivityCultivateLogic.getMaxTab(type);
    const open = Array.from({ length: stages }, (_, at) => at + 1);
    if (!this.isTabChosen) this.tab = open.find((tab) => ActivityCultivateLogic.getTabRed(type, tab)) ?? stages;
    this.isTabChosen ||= ActivityCultivateLogic.isKnown;
    const classes = this.view.getChild('lst_class');
    classes.visible = stages > 1;
    classes.setRenderer(this, (index: number, item: UiOf<'Activity/Diligence.lst_class_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById2(STAGE_TEXT, index + 1);
      item.showRedPoint(ActivityCultivateLogic.getTabRed(type, index + 1));
    });
    classes.numItems = stages;
    classes.selectedIndex = this.tab - 1;
  }

  private drawRoad({
    id: type,
    textMission,
    title,
    tips,
  }: ReturnType<typeof ActivityCultivateLogic.openTypes>[0]): void {
    const { tab } = this;
    const road = this.view.getChild('com_road');
    const targets = ActivityCultivateLogic.targetsOf(type, tab);
    const isBought = ActivityCultivateLogic.getBought(type, tab);
    const isReached = ({ data }: (typeof targets)[0]) => ActivityCultivateLogic.getProc(type, data);
    const countOf = (reward: string) => Number(reward.split(':')[2]);
    const sum = (counts: number[]) => counts.reduce((all, one) => all + one, 0);
    road.getChild('text_mission').text = `${textMission}: ${ActivityCultivateLogic.getCurVal(type)}`;
    const total = sum(targets.map(({ freeRewards, payRewards }) => countOf(freeRewards) + countOf(payRewards)));
    road.getChild('text_sum').text = TemplateReader.getLanguageById2(TOTAL_TEXT, total);
    const missed = sum(targets.filter(isReached).map(({ payRewards }) => countOf(payRewards)));
    road.getChild('text_tips').text = isBought ? '' : TemplateReader.getLanguageById2(MISSED_TEXT, missed);
    for (const [slot, rewards, line] of [
      ['com_itemNormal', 'freeRewards', FREE],
      ['com_itemAdd', 'payRewards', PAID],
    ] as const) {
      // The sum of the rewards that are not claimed yet, or of all rewards once they are claimed.
      const open = targets.filter((target) => ActivityCultivateLogic.statusOf(target, line) !== CLAIMED);
      const count = sum((open.length ? open : targets).map((target) => countOf(target[rewards])));
      const [type, id] = (targets[0]?.[rewards] ?? '').split(':');
      ComSlot.setComSlot(road.getChild(slot), `${type}:${id}:${count}`);
    }
    const bar = road.getChild('bar_lv');
    [bar.max, bar.value] = [targets.length, targets.filter(isReached).length];
    const product = TemplateReader.getTemplateArray(TemplateReader.RECHARGE).find(
      ({ fun }) => fun === 100 * type + tab,
    );
    drawSaleButton(road.getChild('btn_buy2'), isBought ? CLAIMED : WAITING, {
      product: product?.id,
      ext: String(targets[0]?.id ?? ''),
      text: Text.UNLOCK,
      taken: Text.BOUGHT,
    });

    const list = road.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) => {
      const target = targets[index];
      const claim = (line: number) => () => ActivityCultivateLogic.sendCultivateGetReq(target.id, line);
      drawTrackStep(item, {
        title: ComFunConfig.formate(title, target.data),
        free: target.freeRewards,
        paid: target.payRewards,
        freeStatus: ActivityCultivateLogic.statusOf(target, FREE),
        paidStatus: ActivityCultivateLogic.statusOf(target, PAID),
        claimFree: claim(FREE),
        claimPaid: claim(PAID),
        refuse: (isPaid) => prompt(isPaid && !isBought ? UNLOCK_FIRST_TEXT : tips),
      });
    });
    list.numItems = targets.length;
    const waiting = targets.findLastIndex((one) =>
      [FREE, PAID].some((line) => ActivityCultivateLogic.statusOf(one, line) === 1),
    );
    const aim = `${type} ${tab} ${waiting}`;
    if (aim !== this.aim) list.scrollToView(Math.max(waiting, 0), false, true);
    this.aim = aim;
  }
}
