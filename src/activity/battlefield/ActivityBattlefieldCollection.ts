import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Tab } from '../../core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import type { ActivityPage } from '../ActivityPage';
import { firstRows } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { getDataByDefineID } from '../heldActivities';
import { isStart } from '../runningActivities';
import { ActivityBattlefieldCollectionMagicArmy } from './ActivityBattlefieldCollectionMagicArmy';
import { BattlefieldCollectionParam } from './BattlefieldCollectionParam';
import {
  ActivityBattlefieldCollectionBattlefieldRank,
  ActivityBattlefieldCollectionLegionRank,
} from './battlefieldRankings';

const HERO_ID = 3005;

/** State of an event in the series. */
enum State {
  OVER,
  RUNS,
  NEXT,
  LATER,
}

const pageClasses: Record<number, new () => ActivityPage> = {
  [Tab.MAGIC_ARMY_ATTACK_CITY]: ActivityBattlefieldCollectionMagicArmy,
  [Tab.LEGION_RANK]: ActivityBattlefieldCollectionLegionRank,
  [Tab.BATTLEFIELD_RANK]: ActivityBattlefieldCollectionBattlefieldRank,
};

/** A series of battlefield events, with a tab for each. */
export class ActivityBattlefieldCollection extends ActivityWindow<'ActivityOpen/com_openactivity'> {
  private readonly pages = new Map<number, ActivityPage>();
  private current: { define: number; page: ActivityPage } | null = null;

  constructor() {
    super('ActivityOpen/com_openactivity', [GameEventType.ACTIVITY_UPDATE]);
    const place = this.view.getChild('com_place');
    place.getChild('lod_bg').url = ResConfig.getActivityOpenBg('act_open_bg');
    place.getChild('lod_banner').url = ResConfig.getActivityOpenBg('act_open_banner');
    ComFunConfig.createHeroSpineAni(place.getChild('lod_icon'), null, HERO_ID);
    const tabs = this.view.getChild('lst_tab');
    tabs.setRenderer(this, this.onRenderTypeItem);
    tabs.on('clickitem', this, () => this.onClickTypeItem(tabs.selectedIndex));
  }

  private get events() {
    const { activity } = this.binding;
    return activity
      ? firstRows(activity).map(({ define, time }) => ({ define: Number(define), time: Number(time) }))
      : [];
  }

  /**
   * Opens the tab of the running event. If several events are running, opens the rightmost of their tabs; if none is,
   * the first tab.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.leavePage();
    if (!super.onDisplay(record) || !this.events.length) return false;
    const running = this.events.findLastIndex(({ define }) => {
      const event = getDataByDefineID(define);
      return event && isStart(event.activityId);
    });
    this.updateType(Math.max(running, 0));
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }

  private leavePage(): void {
    this.current?.page.onHide();
    this.current?.page.removeFromParent();
    this.current = null;
  }

  private updateType(index: number): void {
    const { define } = this.events[index] ?? this.events[0];
    if (this.current?.define !== define) {
      const panel = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, define)?.panelid ?? 0;
      const page = this.pages.get(panel) ?? (pageClasses[panel] && new pageClasses[panel]());
      if (!page) return;
      this.leavePage();
      this.pages.set(panel, page);
      page.fit(this.view.getChild('lod_page'));
      page.onDisplay(new BattlefieldCollectionParam(this.binding.m_activityId, define));
      this.view.addChild(page);
      this.current = { define, page };
    }
    this.drawTabs();
  }

  private stateOf(index: number): State {
    const { startTime } = this.binding.activity!;
    const now = CharData.getCurServerTime();
    const isOpen = (at: number) => at < 0 || now >= startTime + this.events[at].time;
    if (!isOpen(index)) return isOpen(index - 1) ? State.NEXT : State.LATER;
    return getDataByDefineID(this.events[index].define) ? State.RUNS : State.OVER;
  }

  private onClickTypeItem(index: number): void {
    const state = this.stateOf(index);
    if (state === State.OVER || state === State.RUNS) this.updateType(index);
    else {
      prompt(state === State.NEXT ? Text.STARTS_SOON : Text.EVENT_CLOSED);
      this.drawTabs();
    }
  }

  private onRenderTypeItem(index: number, item: UiOf<'ActivityOpen/com_openactivity.lst_tab_item'>): void {
    const { define, time } = this.events[index];
    const row = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, define);
    const event = getDataByDefineID(define);
    const state = this.stateOf(index);
    const secondsLeft = this.binding.activity!.startTime + time - CharData.getCurServerTime();
    item.name = `event_${index + 1}`;
    item.setPage('c_State', state);
    item.getChild('title').text = row?.name ?? '';
    item.getChild('text_time').text = state === State.NEXT ? ComFunConfig.frameTime(Math.ceil(secondsLeft)) : '';
    item.showRedPoint(state === State.RUNS && !!event && ActivityLogic.isShowRedDot(event.activityId));
  }

  private drawTabs(): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.events.length;
    tabs.selectedIndex = this.events.findIndex(({ define }) => define === this.current?.define);
  }

  refresh({ temActivityDefine: define }: ActivityInfo): void {
    this.m_strTitle!.text = define.name;
    this.drawTabs();
  }

  override tick(): void {
    this.drawTabs();
  }
}
