import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showBeast } from '../../ui/widgets/showBeast';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { type RowState, stateOf } from '../rowStates';
import { drawStateButton } from '../stateButton';
import { onClickReward, drawPoints, isClaimable } from './awakePoints';

/** Types of missions. Each has a button and tabs of its own. */
const TYPES = [1, 2, 3] as const;
const TYPE_TITLES: readonly TextId[] = [105310, 110344, 110345];
const TAB_TITLE: Record<number, TextId> = { 1: Text.HEROES, 2: 108292 };
/** Value of `idx` for the page of god beasts in the temple. */
const BEASTS = 1;

/**
 * Window with missions that bring points. The rewards for points include the fragments of a god beast, which the window
 * shows beside the missions.
 *
 * The player selects a type of missions and a tab. Both are in the id of a mission: 11203 is mission 3 on tab 2 of type
 * 1.
 */
export class ActivityAwake extends ActivityWindow<'ActivityAwake/Awake'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;
  /** The selected type and tab. */
  private m_Type = 0;
  private m_tab = 0;
  private missions: RowState[] = [];
  /** Id of the god beast in the header, or 0. */
  private m_HorseId = 0;

  constructor() {
    super('ActivityAwake/Awake');
    const { view } = this;
    const head = view.getChild('com_head');
    head.getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_awake');
    head.getChild('btn_jump').onClick(this, this.onClickJump);
    for (const type of TYPES) {
      const button = this.typeButton(type);
      button.text = TemplateReader.getLanguageById(TYPE_TITLES[type - 1]);
      button.onClick(this, this.onClickType, [type]);
    }
    const tabs = view.getChild('lst_tab2');
    tabs.on('clickitem', this, () => {
      this.m_tab = this.m_arytab[tabs.selectedIndex];
      this.showFromTop();
    });
  }

  private typeButton = (type: (typeof TYPES)[number]) => this.view.getChild(`btn_tab${type}`);

  /** `record.tab` may be the id of another activity. It is cleared, so that the window shows its own activity. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const requestedActivity = ActivityLogic.inst.getData(record?.tab ?? 0);
    if (record && requestedActivity?.panel !== this.panelID) record.tab = 0;
    [this.m_Type, this.m_tab] = [0, 0];
    return super.onDisplay(record);
  }

  /**
   * Called when the window opens and after each change: draws the missions of the selected type and tab, and the
   * rewards for points.
   */
  refresh(activity: ActivityInfo): void {
    const [missions, pointRewards] = tablesOf(activity).map((table) =>
      rowsOf(table)
        .filter(({ id }) => activity.mapItem.has(id))
        .map((row) => stateOf(activity, row)),
    );
    this.missions = missions;

    // Selects the first type, and its first tab, if nothing is selected or the selection has no missions any more.
    const types: number[] = TYPES.filter((type) => this.missionsOf(type).length);
    if (!types.includes(this.m_Type)) this.m_Type = types[0] ?? 0;
    if (!this.m_arytab.includes(this.m_tab)) this.m_tab = this.m_arytab[0] ?? 0;

    for (const type of TYPES) {
      const button = this.typeButton(type);
      button.visible = types.includes(type);
      button.selected = type === this.m_Type;
      button.showRedPoint(this.missionsOf(type).some(isClaimable));
    }
    this.drawTabs();
    this.drawMissions(activity.activityId);
    drawPoints(this.view.getChild('com_points'), activity, pointRewards);
    this.drawBeast(pointRewards);
  }

  private missionsOf = (type: number) => this.missions.filter((mission) => placeOf(mission).type === type);

  /** Tabs of the selected type. */
  private get m_arytab(): number[] {
    return [...new Set(this.missionsOf(this.m_Type).map((mission) => placeOf(mission).tab))].sort((a, b) => a - b);
  }

  /** Draws the tabs of the selected type. A single tab is not shown. */
  private drawTabs(): void {
    const tabs = this.m_arytab;
    const list = this.view.getChild('lst_tab2');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/group_tab'>) => {
      const missions = this.missionsOf(this.m_Type).filter((mission) => placeOf(mission).tab === tabs[index]);
      item.getChild('text_title').text = TemplateReader.getLanguageById(TAB_TITLE[tabs[index]] ?? 0);
      item.showRedPoint(missions.some(isClaimable));
    });
    list.numItems = tabs.length;
    list.visible = tabs.length > 1;
    list.selectedIndex = tabs.indexOf(this.m_tab);
  }

  /** Draws the missions of the selected tab, with the points that they bring. */
  private drawMissions(activityId: number): void {
    const missions = this.missionsOf(this.m_Type).filter((mission) => placeOf(mission).tab === this.m_tab);
    const list = this.view.getChild('lst_mission');
    list.setRenderer(this, (index: number, item: UiOf<'ActivityAwake/Awake.lst_mission_item'>) => {
      const mission = missions[index];
      const { id, row, status, count, goal } = mission;
      item.name = `mission_${id}`;
      item.setPage('c_State', status);
      item.getChild('text_tips').text = String(row.desc);
      item.getChild('text_log').text = `${count}/${goal}`;
      item.getChild('text_num').text = String(row.integral);
      const bar = item.getChild('bar_mission');
      [bar.max, bar.value] = [goal, count];
      ComSlot.setComSlot(item.getChild('com_slot'), String(row.rewards));
      drawStateButton(item.getChild('btn_rewards'), status, { go: null }, () => onClickReward(activityId, mission));
    });
    list.numItems = missions.length;
  }

  /** Shows the god beast of the last reward that consists of beast fragments. */
  private drawBeast(rewards: readonly RowState[]): void {
    const fragments = rewards
      .map(({ row }) => itemRow(Number(String(row.rewards).split(':')[1])))
      .filter((item) => item?.type === GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT);
    const lastFragment = fragments.at(-1);
    const beast = lastFragment && TemplateReader.getTemplateById(TemplateReader.HORSE, lastFragment.data);

    const head = this.view.getChild('com_head');
    this.m_HorseId = beast?.id ?? 0;
    head.getChild('text_name').text = beast?.name ?? '';
    if (beast) showBeast(head.getChild('icon'), beast, beast.act_sc_xy, beast.act_dev_xy);
    else head.getChild('icon').url = '';
  }

  private onClickType(type: number): void {
    [this.m_Type, this.m_tab] = [type, 0];
    this.showFromTop();
  }

  private showFromTop(): void {
    this.binding.refreshView();
    this.view.getChild('lst_mission').scrollToView(0);
  }

  /** Opens the description of the beast over the temple's page of beasts, so that the player returns to this page. */
  private onClickJump(): void {
    const describeBeast = () => openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION, { tab: this.m_HorseId });
    openPanel(PanelManageIdx.TEMPLE_INFO, { idx: BEASTS }, Callback.of(null, describeBeast));
  }
}

/** Type and tab of a mission. Mission ids consist of 1, the type, the tab and a number. */
const placeOf = ({ id }: RowState): { type: number; tab: number } => {
  const [, type, tab] = [...String(id)].map(Number);
  return { type, tab };
};
