import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { GodHeroLogic } from '../../events/GodHeroLogic';
import { Legends } from '../../events/godHeroRules';
import { WorldBossData } from '../../events/WorldBossData';
import { LegionTab } from '../../legion/legionPages';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { goToAttackedCity } from './attackedCity';
import type { ActivityOpenningParam } from '../ActivityOpenningParam';
import { getDataByDefineID } from '../heldActivities';
import { heroesOfNotice } from '../noticeHeroes';
import { NoticeFigure } from './NoticeFigure';
import { NoticeLegends } from './NoticeLegends';
import { showMissions } from './noticeMissions';
import { gatheringText, showTreasure } from './noticeTreasure';
import type { Notice } from '../openingChecks';
import { getNowTmById, HideAllActivityNotice } from '../openingNotices';
import { hideForToday } from '../dueNotices';
import { WAR_IS_ON, isNoticeOver, timeLeftOf } from './noticeTimes';

/** `OpenFun` of notices for auctions. Their ids contain the type of the auction, not the id of an activity. */
const AUCTION_CHECK = 'OpenFun5';
const WAR_STARTS_IN_TEXT = 1106135;
const WAR_ENDS_IN_TEXT = 1106136;

// Ids of notices
const LEGENDS_HAVE_COME = 11801;
const DEMONS_ATTACK_CITIES = 4201;

const MS_BETWEEN_UPDATES = 400;
const GROUND_OF_BOSS = 'zcboss';

/** Kinds of notices, by what they show besides their description. Pages of the controller `type`. */
enum Kind {
  NAMED_REWARDS = 1,
  /** Missions of the player's legion. */
  MISSIONS = 5,
  /** A treasure on the field map, with its chests. */
  TREASURE = 6,
  BOSS = 7,
  /** A war between four servers. */
  WAR = 9,
  /** Reward boxes on the field map. */
  BOXES = 10,
  /** Legendary heroes on the field map. */
  LEGENDS = 13,
}

/** Pages of the controller `c_name` of a reward. */
enum RewardName {
  SHOWN,
  HIDDEN,
}

/**
 * A notice that an event has begun or will begin soon, with a button that leads to the event. `openingNotices.ts` opens
 * the window.
 *
 * `show` draws what all notices have: the event, its description, its rewards and a hero. The `Kind` of the notice
 * decides what else the window shows, such as the chests of a treasure, and which countdown `eventTimeUpdate` updates
 * every second. `UpData` closes the notice when its event is over.
 */
export class ActivityOpenning extends QF_Window<'ActivityOpen/com_openning'> {
  /** Table row of the notice. Its column `state` is the `Kind`. */
  private notice!: Notice;
  /** Server time at which the event begins or has begun; 0 if the notice has no countdown. */
  private startTime = 0;
  /** Lines of the description. */
  private lines: string[] = [];
  private readonly legends = new NoticeLegends(this.view, () => this.closeInterface());
  private readonly figure = new NoticeFigure(this.view.getChild('gp_picture').getChild('lod_spine'));

  constructor() {
    super('ActivityOpen/com_openning');
    const { view } = this;
    view.getChild('btn_wait').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_go').onClick(this, this.GoTo);
    view.getChild('lst_desc').setRenderer(this, this.ShowDescInfo);
  }

  /** Shows the notice `record.ActivityNowID`. A notice never interrupts a battle and does not reopen by itself. */
  override onDisplay(record: ActivityOpenningParam): boolean {
    super.onDisplay(record);
    const notice = getNowTmById(record.ActivityNowID);
    if (record.isBack() || isPlayerBusy() || !notice) return false;
    this.notice = notice;
    this.startTime = record.ActivityStartTime;
    // Forget the legendary heroes of the previous event. The server knows the new ones as soon as they have come.
    if (notice.state === Kind.LEGENDS) GodHeroLogic.GodHeroDailyInfos = [];
    if (notice.id === LEGENDS_HAVE_COME) GodHeroLogic.sendHeroAttackResetReq(Legends.WEEKLY);
    this.show();
    timer.loop(MS_BETWEEN_UPDATES, this, this.UpData);

    // Redraw the parts of the notice when their data change.
    const { API } = Proto;
    const E = GameEventType;
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.eventTimeUpdate);
    GameEventManager.on(E.PALACE_TREASURE_UPDATA, this, this.PalacePage);
    GameEventManager.onMsg(
      API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq,
      this,
      this.PalacePage,
    );
    for (const reply of [
      API.ProtoGodHero_TreasureGodHeroGetIntoReq,
      API.ProtoQinHuangTreasure_TreasureGetStartAreaInfoReq,
    ])
      GameEventManager.onMsg(reply, this, this.listLegendsOrBoxes);
    GameEventManager.on(E.LEGION_EXIT, this, this.eventLegionExit);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
    return true;
  }

  /** Draws the notice: its event, the description, the rewards, and a part that depends on the kind of event. */
  private show(): void {
    const { view, notice } = this;
    const { id, state: kind, desc, bg, rewards_show: usualRewards } = notice;
    view.setPage('type', kind);
    // Remove the legendary hero, and the place and chests of a treasure, which not every notice has.
    this.legends.showHero(false);
    view.getChild('text_position').text = '';
    view.getChild('lis_kuang').numItems = 0;

    this.showEvent();
    const picture = view.getChild('gp_picture');
    picture.getChild('icon').url = ResConfig.getActivityOpenBg(bg);
    picture.getChild('icon1').url = kind === Kind.BOSS ? ResConfig.getActivityOpenBg(GROUND_OF_BOSS) : '';

    // For some events, the rewards are the heroes that the player can get there now.
    const rewards = heroesOfNotice(id) ?? splitList(usualRewards);
    const list = view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => this.ShowRewardsInfo(slot, rewards[index]);
    list.numItems = rewards.length;
    this.lines = splitList(desc, '|');
    view.getChild('lst_desc').numItems = this.lines.length;

    // Each of these does nothing for other kinds of notices.
    this.PalacePage();
    this.listLegendsOrBoxes();
    this.eventTimeUpdate();
    // If the boss of this evening is known, he is shown instead of the notice's own hero.
    const boss = kind === Kind.BOSS ? WorldBossData.inst.worldBossInfo?.heroId : 0;
    this.figure.setFigure(boss ? String(boss) : notice.spineID);
  }

  /** Shows the name of the activity or game feature that the notice is about, and the time of the activity. */
  private showEvent(): void {
    const { id, functionID, OpenFun } = this.notice;
    // Auctions are no activities: their notices show the name of the game feature.
    const isAuction = OpenFun === AUCTION_CHECK;
    // Other notices have the id of their activity in the table `ActivityDefine`, followed by two digits.
    const activity = isAuction ? null : getDataByDefineID(Math.floor(id / 100));
    const feature = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionID);
    this.setTitle({ strTitle: activity?.temActivityDefine.name ?? feature?.name ?? '' });
    const dateText = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm);
    this.view.getChild('text_activitytime').text =
      activity && activity.endTime > 0
        ? TemplateReader.getLanguageById2(Text.FROM_TO, dateText(activity.startTime), dateText(activity.endTime))
        : '';
  }

  private ShowRewardsInfo(slot: UiComponent, reward: string): void {
    ComSlot.setComSlot(slot, reward).setOnClick(true);
    const hasNames = this.notice.state === Kind.NAMED_REWARDS;
    slot.setPage('c_name', hasNames ? RewardName.SHOWN : RewardName.HIDDEN);
  }

  /** Draws a line of the description, which may contain a placeholder for the time left. */
  private ShowDescInfo(index: number, line: UiOf<'ActivityOpen/com_openning.lst_desc_item'>): void {
    const timeText = TimeUtil.numberToTime(Math.max(timeLeftOf(this.notice, this.startTime), 0));
    line.getChild('text_desc').text = TemplateReader.formate2(this.lines[index], [timeText]);
  }

  /** Shows the place and the chests of a treasure. */
  private PalacePage(): void {
    if (this.notice.state === Kind.TREASURE) showTreasure(this.view, this.notice);
  }

  private listLegendsOrBoxes(): void {
    const { state: kind } = this.notice;
    if (kind === Kind.LEGENDS) this.legends.refrehsGodHero();
    if (kind === Kind.BOXES) this.legends.refrehsGodBox();
  }

  /** The pictures of the hero may have arrived. */
  private showFigure(): void {
    this.figure.showFigure();
  }

  /** Updates the countdown every second. Some kinds of notices have none, except in their description (`UpData`). */
  private eventTimeUpdate(): void {
    const { view, notice } = this;
    switch (notice.state) {
      case Kind.MISSIONS:
        showMissions(view);
        break;
      case Kind.TREASURE:
        view.getChild('text_time').text = gatheringText(notice);
        break;
      case Kind.BOXES:
        view.getChild('text_time_begin').text = this.legends.countBoxes();
        break;
      case Kind.LEGENDS: {
        const isEventOn = this.legends.countHeroes();
        if (!isEventOn) this.closeWithPopups();
        break;
      }
      case Kind.WAR: {
        const timeText = ComFunConfig.frameTime(Math.max(timeLeftOf(notice, this.startTime), 0));
        const text = notice.id === WAR_IS_ON ? WAR_ENDS_IN_TEXT : WAR_STARTS_IN_TEXT;
        view.getChild('text_time_begin').text = TemplateReader.getLanguageById2(text, timeText);
      }
    }
  }

  /** Closes the notice when its event is over. Until then, updates the time in the description. */
  private UpData(): void {
    if (isNoticeOver(this.notice, this.startTime)) this.closeWithPopups();
    else this.view.getChild('lst_desc').numItems = this.lines.length;
  }

  // Leaving the window

  /** Closes the notice and leads to its event. */
  private GoTo(): void {
    const { id, state: kind, pl_id, pl_param } = this.notice;
    if (kind === Kind.MISSIONS) {
      this.openLegionMissions();
      return;
    }
    // Windows that open automatically after a login must not cover the event.
    ManageBasis.PopPanelLogic.stopPopPanel();
    HideAllActivityNotice();
    if (id === DEMONS_ATTACK_CITIES) goToAttackedCity();
    else ManageBasis.PanelManage.Jump(pl_id, pl_param, this);
  }

  /** Opens the window of the legion, and then that of its missions. */
  private openLegionMissions(): void {
    openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LegionTab.TASKS });
    openPanel(PanelManageIdx.LEGION_MISSION);
    this.closeInterfaceAndRestore();
  }

  private eventLegionExit(): void {
    if (this.notice.state === Kind.MISSIONS) this.closeInterfaceAndRestore();
  }

  override onHide(): void {
    const notAgainToday = this.view.getChild('btn_clsoe2');
    if (this.notice && notAgainToday.selected) hideForToday(this.notice.id);
    notAgainToday.selected = false;
    super.onHide();
    this.figure.removeFigure();
  }

  /** The window shrinks into the button that opens the list of events. */
  override closeInterfaceAndRestore(): void {
    const button = ManageBasis.classes.MainUnderUI.inst?.getBtn('shijian') ?? null;
    if (button?.visible) this.playHideAnim2(0, button);
    else super.closeInterfaceAndRestore();
  }
}

/** Whether the player is logging in, is in a battle or changes the scene, so that no notice may open. */
function isPlayerBusy(): boolean {
  const { PanelManage, SceneManage } = ManageBasis;
  const { CurrSceneID: scene } = SceneManage;
  const isChangingScene = () => PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  return scene === SceneType.LOGIN || scene === SceneType.BATTLE || isChangingScene();
}
