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

/** State of an event in the series. The values are the pages of the tab's controller `c_State`. */
enum State {
  OVER,
  RUNS,
  /** The first event that has not begun. Its tab shows the time until then. */
  NEXT,
  LATER,
}

/** Pages for the events, by the column `panelid`. */
const pageClasses: Record<number, new () => ActivityPage> = {
  [Tab.MAGIC_ARMY_ATTACK_CITY]: ActivityBattlefieldCollectionMagicArmy,
  [Tab.LEGION_RANK]: ActivityBattlefieldCollectionLegionRank,
  [Tab.BATTLEFIELD_RANK]: ActivityBattlefieldCollectionBattlefieldRank,
};

/**
 * A series of battlefield events, with a tab and a page for each. Their times follow from the start of the series.
 * Events that are over can still be opened, later ones cannot. The tabs are redrawn every second, because the next one
 * shows the time until its event begins.
 */
export class ActivityBattlefieldCollection extends ActivityWindow<'ActivityOpen/com_openactivity'> {
  private readonly pages = new Map<number, ActivityPage>();
  /** The event whose page is shown. `defineId` is its id in the table `ActivityDefine`. */
  private current: { defineId: number; page: ActivityPage } | null = null;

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

  /**
   * Opens the tab of the running event. If several events are running, opens the rightmost of their tabs; if none is,
   * the first tab.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.leavePage();
    if (!super.onDisplay(record) || !this.events.length) return false;
    const running = this.events.findLastIndex(({ defineId }) => {
      const event = getDataByDefineID(defineId);
      return event && isStart(event.activityId);
    });
    this.updateType(Math.max(running, 0));
    return true;
  }

  /** Opens the page of an event, unless the player already sees it. */
  private updateType(index: number): void {
    const { defineId } = this.events[index] ?? this.events[0];
    const isShown = this.current?.defineId === defineId;
    if (!isShown) {
      const pageId = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, defineId)?.panelid ?? 0;
      const PageClass = pageClasses[pageId];
      const page = this.pages.get(pageId) ?? (PageClass && new PageClass());
      if (!page) return;
      this.leavePage();
      this.pages.set(pageId, page);

      page.fit(this.view.getChild('lod_page'));
      page.onDisplay(new BattlefieldCollectionParam(this.binding.m_activityId, defineId));
      this.view.addChild(page);
      this.current = { defineId, page };
    }
    this.drawTabs();
  }

  private leavePage(): void {
    this.current?.page.onHide();
    this.current?.page.removeFromParent();
    this.current = null;
  }

  /** Called when the window opens and after each change. */
  refresh({ temActivityDefine: define }: ActivityInfo): void {
    this.m_strTitle!.text = define.name;
    this.drawTabs();
  }

  /** Called every second. */
  override tick(): void {
    this.drawTabs();
  }

  private drawTabs(): void {
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.events.length;
    tabs.selectedIndex = this.events.findIndex(({ defineId }) => defineId === this.current?.defineId);
  }

  /** Draws the tab of an event, with the time until it begins if it is the next one. */
  private onRenderTypeItem(index: number, item: UiOf<'ActivityOpen/com_openactivity.lst_tab_item'>): void {
    const { defineId, delay } = this.events[index];
    const definition = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, defineId);
    const runningEvent = getDataByDefineID(defineId);
    const state = this.stateOf(index);
    const secondsToStart = this.binding.activity!.startTime + delay - CharData.getCurServerTime();
    item.name = `event_${index + 1}`;
    item.setPage('c_State', state);
    item.getChild('title').text = definition?.name ?? '';
    item.getChild('text_time').text = state === State.NEXT ? ComFunConfig.frameTime(Math.ceil(secondsToStart)) : '';
    item.showRedPoint(state === State.RUNS && !!runningEvent && ActivityLogic.isShowRedDot(runningEvent.activityId));
  }

  /** The events of the series. `delay`: seconds from the start of the series to that of the event. */
  private get events() {
    const { activity } = this.binding;
    return activity
      ? firstRows(activity).map(({ define, time }) => ({ defineId: Number(define), delay: Number(time) }))
      : [];
  }

  private stateOf(index: number): State {
    const { startTime } = this.binding.activity!;
    const now = CharData.getCurServerTime();
    const hasBegun = (event: number) => now >= startTime + this.events[event].delay;
    const isFirst = index === 0;
    if (!hasBegun(index)) return isFirst || hasBegun(index - 1) ? State.NEXT : State.LATER;
    // The server removes events that are over.
    return getDataByDefineID(this.events[index].defineId) ? State.RUNS : State.OVER;
  }

  /** Opens the page of an event that is running or over. For a later one, says that it is not open yet. */
  private onClickTypeItem(index: number): void {
    const state = this.stateOf(index);
    if (state === State.OVER || state === State.RUNS) {
      this.updateType(index);
      return;
    }
    prompt(state === State.NEXT ? Text.STARTS_SOON : Text.EVENT_CLOSED);
    // The tap has selected this tab: select the one of the shown page again.
    this.drawTabs();
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }
}
