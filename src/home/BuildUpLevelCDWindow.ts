import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { payOrSource } from '../ui/widgets/costLine';
import { BuildUpLevelCDWindowData } from './panelRecords';
import { SpeedUpItems, askDuringWork } from './SpeedUpItems';
import { buildingWork, researchWork, type Work } from './works';

const FINISH_NOW_TEXT = 713039;
const ASK_FINISH_TEXT = 702291;
const OWNED_TIME_TEXT = 702018;
const LATER_TEXT = 702015;
const TOMORROW_TEXT = 702016;
const TODAY_TEXT = 702017;
/** Page of the controller "c_style" for a technology in this window. */
const TECH_STYLE = 1;

/**
 * Window to shorten a running construction or research: by items (`SpeedUpItems`) or for gold. The last seconds are
 * free. `update` draws the window each second, and closes it when the work has ended.
 */
export class BuildUpLevelCDWindow extends QF_Window<'Home/BuildUpLevelCDLayer'> {
  private m_param = new BuildUpLevelCDWindowData();
  private readonly items: SpeedUpItems;
  /** Price in gold to finish at once. Computed by `update`. */
  private price = 0;
  /**
   * Level of the building or technology when the window was opened. A different level means that this upgrade has
   * ended, even if the next one is running already.
   */
  private levelAtOpening = 0;

  constructor() {
    super('Home/BuildUpLevelCDLayer');
    this.items = new SpeedUpItems(this.view.getChild('list_item'), this.running);
    this.view.getChild('btn_time_free').onClick(this, this.onFinish);
  }

  /** The construction or research for which the window was opened. It may have ended. */
  private get work(): Work | null {
    const { landID, techID } = this.m_param;
    return techID ? researchWork(techID) : buildingWork(landID);
  }

  /** The work that this window shortens; null if it has ended, even if the next level is already in work. */
  private readonly running = (): Work | null => {
    const { work } = this;
    // While the page is hidden, the server may start the next level before this client receives it: check the remaining
    // time too.
    const isRunning = !!work?.endTime && work.level === this.levelAtOpening && work.getNeedTime() > 0;
    return isRunning ? work : null;
  };

  /** Opens for a running construction or research, and keeps its remaining time up to date. */
  override onDisplay(record: BuildUpLevelCDWindowData | null = null): boolean {
    if (record) this.m_param = record;
    const { work } = this;
    if (!work?.endTime) return false;
    this.levelAtOpening = work.level;
    this.items.clear();
    super.onDisplay(record);
    this.setTitle({ nLanguageID: Text.SPEED_UP_BUILDING });

    const { view } = this;
    const isResearch = this.m_param.techID > 0;
    view.setPage('c_type', isResearch);
    view.getChild('com_tech').setPage('c_style', TECH_STYLE);
    const picture = isResearch ? view.getChild('com_tech').getChild('lod_icon') : view.getChild('lod_build_icon');
    picture.url = work.icon;
    view.getChild('txt_build_name').text =
      `${work.name}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${work.level}`;
    view.getChild('bar_build').max = work.fullTime;

    for (const type of [E.EVENT_PUBLIC_TIMER_1S, E.BUILD_UPDATE, E.TECH_UPDATE, E.UPDATE_LEFT_TIME])
      GameEventManager.on(type, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1FRAME, this, this.updateBar);
    this.update();
    this.updateBar();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Closes the windows that this one has opened, for example to choose a number of items. */
  override onHide(): void {
    super.onHide();
    for (const id of [P.BAG_USE_WND, P.COMMON_ITEM_ACCESSPOPUP, P.COMMON_ITEM_VIEWINFOPOPUP])
      ManageBasis.PanelManage.hidePanel(id);
  }

  private updateBar(): void {
    const { work, view } = this;
    if (work?.endTime) view.getChild('bar_build').value = work.fullTime - work.getNeedTime(false);
  }

  /** Shows the remaining time, the price to finish at once, and the items that shorten the time. */
  update(): void {
    const { view } = this;
    const work = this.running();
    if (!work) {
      this.closeInterface();
      return;
    }
    const secondsLeft = work.getNeedTime();
    // The last seconds are free.
    const secondsToPay = secondsLeft - work.freeTime;
    view.setPage('c_style', work.isFree);
    view.getChild('txt_time').text = ComFunConfig.frameTime(secondsLeft);
    view.getChild('txt_time_des').text = endText(work.endTime, secondsLeft);
    const finishButton = view.getChild('btn_time_free');
    finishButton.title = TemplateReader.getLanguageById(work.isFree ? Text.FREE : FINISH_NOW_TEXT);
    this.price = Math.max(0, Math.ceil(secondsToPay / numberSetting(Setting.SECONDS_PER_GOLD)));
    const price = view.getChild('lab_cost');
    price.icon = ResConfig.getUItemIconUrl(D.RESOURCE_ID_GOLD);
    price.title = String(this.price);

    this.items.update(work);
    view.getChild('txt_auto_item_total_vale').text =
      `${TemplateReader.getLanguageById(OWNED_TIME_TEXT)}: ${ComFunConfig.frameTime(this.items.ownedSeconds)}`;
  }

  /** Finishes the construction or research at once: for free if little time is left, otherwise for gold. */
  private onFinish(): void {
    const { work } = this;
    if (!work) return;
    if (work.isFree) {
      guideDone();
      this.closeInterface();
      work.finishFree();
      return;
    }
    // If the player lacks gold, `payOrSource` shows where to get it.
    const canPay = payOrSource(`${ComSlot.ITEM}:${D.RESOURCE_ID_GOLD}:${this.price}`);
    if (!canPay) return;
    const question = TemplateReader.getLanguageById2(ASK_FINISH_TEXT, this.price);
    // The question closes when the construction or research ends by itself.
    askDuringWork(question, work.finishForGold, this.running);
  }
}

/** Says when the work ends: today, tomorrow, or on a later date. */
function endText(end: number, secondsLeft: number): string {
  const { time: now } = CharData;
  const days = TimeUtil.getTimeDiffDay(now, end);
  if (days > 1)
    return TemplateReader.getLanguageById2(LATER_TEXT, TimeUtil.getDateTimeStr(now + secondsLeft, TimeUtil.ymd_hms));
  return TemplateReader.getLanguageById2(days ? TOMORROW_TEXT : TODAY_TEXT, TimeUtil.getDateTimeStr(end, TimeUtil.hms));
}
