import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showBeast } from '../../ui/widgets/showBeast';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { type RowState, stateOf } from '../rowStates';
import { drawStateButton } from '../stateButton';
import { getBarLength } from './awakeBars';

const TYPES: readonly TextId[] = [105310, 110344, 110345];
const TAB_TITLE: Record<number, TextId> = { 1: Text.HEROES, 2: 108292 };
const BEASTS = 1;

/** Type and tab of a mission. Mission ids consist of 1, the type, the tab and a number. */
const placeOf = ({ id }: RowState): [type: number, tab: number] => {
  const [, type, tab] = [...String(id)].map(Number);
  return [type, tab];
};

/** Window with missions that bring points. The rewards for points include the fragments of a god beast. */
export class ActivityAwake extends ActivityWindow<'ActivityAwake/Awake'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;
  private m_Type = 0;
  private m_tab = 0;
  private missions: RowState[] = [];
  private m_HorseId = 0;

  constructor() {
    super('ActivityAwake/Awake');
    const { view } = this;
    const head = view.getChild('com_head');
    head.getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_awake');
    head.getChild('btn_jump').onClick(this, this.onClickJump);
    TYPES.forEach((title, at) => {
      const button = this.typeButton(at + 1);
      button.text = TemplateReader.getLanguageById(title);
      button.onClick(this, this.onClickType, [at + 1]);
    });
    const tabs = view.getChild('lst_tab2');
    tabs.on('clickitem', this, () => {
      this.m_tab = this.m_arytab[tabs.selectedIndex];
      this.showFromTop();
    });
  }

  private typeButton = (type: number) => this.view.getChild(`btn_tab${type as 1 | 2 | 3}`);

  /** `record.tab` may be the id of another activity. It is cleared, so that the window shows its own activity. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const requestedActivity = ActivityLogic.inst.getData(record?.tab ?? 0);
    if (record && requestedActivity?.panel !== this.panelID) record.tab = 0;
    [this.m_Type, this.m_tab] = [0, 0];
    return super.onDisplay(record);
  }

  private onClickType(type: number): void {
    [this.m_Type, this.m_tab] = [type, 0];
    this.showFromTop();
  }

  private showFromTop(): void {
    this.binding.update();
    this.view.getChild('lst_mission').scrollToView(0);
  }

  private ofType = (type: number) => this.missions.filter((one) => placeOf(one)[0] === type);

  private get m_arytab(): number[] {
    return [...new Set(this.ofType(this.m_Type).map((one) => placeOf(one)[1]))].sort((a, b) => a - b);
  }

  refresh(activity: ActivityInfo): void {
    const [missions, points] = tablesOf(activity).map((table) =>
      rowsOf(table)
        .filter(({ id }) => activity.mapItem.has(id))
        .map((row) => stateOf(activity, row)),
    );
    this.missions = missions;
    const types = [1, 2, 3].filter((type) => this.ofType(type).length);
    if (!types.includes(this.m_Type)) this.m_Type = types[0] ?? 0;
    if (!this.m_arytab.includes(this.m_tab)) this.m_tab = this.m_arytab[0] ?? 0;
    for (const type of [1, 2, 3]) {
      const button = this.typeButton(type);
      button.visible = types.includes(type);
      button.selected = type === this.m_Type;
      button.showRedPoint(this.ofType(type).some(({ status }) => status === CLAIMABLE));
    }
    this.drawTabs();
    this.drawMissions(activity.activityId);
    this.drawPoints(activity, points);
    this.drawBeast(points);
  }

  private drawTabs(): void {
    const tabs = this.m_arytab;
    const list = this.view.getChild('lst_tab2');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/group_tab'>) => {
      item.getChild('text_title').text = TemplateReader.getLanguageById(TAB_TITLE[tabs[index]] ?? 0);
      const due = this.ofType(this.m_Type).some((one) => placeOf(one)[1] === tabs[index] && one.status === CLAIMABLE);
      item.showRedPoint(due);
    });
    list.numItems = tabs.length;
    list.visible = tabs.length > 1;
    list.selectedIndex = tabs.indexOf(this.m_tab);
  }

  private drawMissions(activityId: number): void {
    const shown = this.ofType(this.m_Type).filter((one) => placeOf(one)[1] === this.m_tab);
    const list = this.view.getChild('lst_mission');
    list.setRenderer(this, (index: number, item: UiOf<'ActivityAwake/Awake.lst_mission_item'>) => {
      const { id, row, status, count, goal } = shown[index];
      const rewards = String(row.rewards);
      item.name = `mission_${id}`;
      item.setPage('c_State', status);
      item.getChild('text_tips').text = String(row.desc);
      item.getChild('text_log').text = `${count}/${goal}`;
      item.getChild('text_num').text = String(row.integral);
      const bar = item.getChild('bar_mission');
      [bar.max, bar.value] = [goal, count];
      ComSlot.setComSlot(item.getChild('com_slot'), rewards);
      drawStateButton(item.getChild('btn_rewards'), status, { go: null }, () =>
        this.onClickReward(activityId, shown[index]),
      );
    });
    list.numItems = shown.length;
  }

  private drawPoints({ activityId, mapOtherInfo: { score = 0 } }: ActivityInfo, points: readonly RowState[]): void {
    const area = this.view.getChild('com_points');
    const next = [CLAIMABLE, WAITING].flatMap((wanted) => points.find(({ status }) => status === wanted) ?? [])[0];
    area.getChild('text_integral').text = ComFunConfig.frameColorCurrAndNeed(
      score,
      Number((next ?? points.at(-1))?.row.param ?? 0),
    );
    const list = area.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'ActivityAwake/Awake.com_points.lst_rewards_item'>) => {
      const { id, row, status } = points[index];
      item.name = `points_${id}`;
      item.setPage('c_State', status);
      item.showRedPoint(status === CLAIMABLE);
      item.getChild('text_integral').text = String(row.param);
      ComSlot.setComSlot(item.getChild('com_slot'), String(row.rewards)).setOnClick(false);
      item.offAll(this);
      item.onClick(this, () => this.onClickReward(activityId, points[index]));
    });
    list.numItems = points.length;
    getBarLength(points).forEach(([value, max], at) => {
      const bar = area.findChild(`bar_rewards${at + 1}`) as UiProgressBar | null;
      if (bar) [bar.max, bar.value] = [max, value];
    });
  }

  private onClickReward(activityId: number, { id, row, status }: RowState): void {
    if (status === CLAIMABLE) ActivityLogic.sendGetReward(activityId, id);
    else openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: String(row.rewards) });
  }

  /** Shows the god beast of the last reward that consists of beast fragments. */
  private drawBeast(points: readonly RowState[]): void {
    const [spirit] = points
      .map(({ row }) => itemRow(Number(String(row.rewards).split(':')[1])))
      .filter((item) => item?.type === GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT)
      .slice(-1);
    const beast = spirit && TemplateReader.getTemplateById(TemplateReader.HORSE, spirit.data);
    const head = this.view.getChild('com_head');
    this.m_HorseId = beast?.id ?? 0;
    head.getChild('text_name').text = beast?.name ?? '';
    if (beast) showBeast(head.getChild('icon'), beast, beast.act_sc_xy, beast.act_dev_xy);
    else head.getChild('icon').url = '';
  }

  private onClickJump(): void {
    const showIt = () => openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION, { tab: this.m_HorseId });
    openPanel(PanelManageIdx.TEMPLE_INFO, { idx: BEASTS }, Callback.of(null, showIt));
  }
}
