import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { BOSS_TREASURE, KINGS_TREASURE } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import { readChests, treasurePlace } from '../../court/treasurePlace';
import type { Skeleton } from '../../engine/Skeleton';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { GodHeroLogic } from '../../events/GodHeroLogic';
import { Legends } from '../../events/godHeroRules';
import { WorldBossData } from '../../events/WorldBossData';
import { LegionTab } from '../../legion/legionPages';
import { CharData } from '../../player/CharData';
import { FourServerWarLogic } from '../../pvp/FourServerWarLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showCity } from '../../worldmap/goToCity';
import type { ActivityOpenningParam } from '../ActivityOpenningParam';
import { getDataByDefineID } from '../heldActivities';
import { heroesOfNotice } from '../noticeHeroes';
import { NoticeLegends } from './NoticeLegends';
import { isDue, type Notice } from '../openingChecks';
import { getNowTmById, HideAllActivityNotice, hideForToday } from '../openingNotices';

/** `OpenFun` of notices for auctions. Their ids contain the type of the auction, not the id of an activity. */
const AUCTION_CHECK = 'OpenFun5';
/** Id in the table `ActivityDefine` of the activity that a notice is about. */
const activityOf = (noticeId: number) => Math.floor(noticeId / 100);
const PUBLIC_MISSIONS_TEXT = 601711;
const OWN_MISSIONS_TEXT = 601712;
const WAR_STARTS_IN_TEXT = 1106135;
const WAR_ENDS_IN_TEXT = 1106136;

// Ids of notices
/** When this notice opens, the window requests the legendary heroes from the server. */
const LEGENDS_CAME = 11801;
const WAR_IS_COMING = 9260001;
const WAR_IS_ON = 9260002;
const LEGION_MISSIONS = 607001;
const BOSS_CHESTS = 606021;

// Activities that notices are about, see `activityOf`
const LEGENDS_ACTIVITY = 118;
const CITY_ATTACKS = 42;

const MS_BETWEEN_UPDATES = 400;
const GROUND_OF_BOSS = 'zcboss';
const FIGURE_SCALE = 0.9;
/** Index of the movement that every hero has. */
const DEFAULT_MOVEMENT = 0;

/** Pages of the controller `type`: what a notice shows besides its description. */
enum Look {
  NAMED_REWARDS = 1,
  MISSIONS = 5,
  TREASURE = 6,
  BOSS = 7,
  BOXES = 10,
  LEGENDS = 13,
}

/** Pages of the controller `c_name` of a reward. */
enum RewardName {
  SHOWN,
  HIDDEN,
}
/** State of a city in a legion mission: the mission's goal is reached there. */
const CITY_DONE = 1;

type ChestItem = UiOf<'ActivityOpen/com_openning.lis_kuang_item'>;
/** A kind of chest: the number of chests, and a reward that they can hold. */
type Chest = ReturnType<typeof readChests>[number] & { reward?: string };

/** A mission of the legion. Times are in server seconds, 0 if there is none. */
interface Mission {
  aryCity: readonly (readonly [city: number, state: number])[];
  refreshTime: number;
  settlementTime: number;
}

/** Whether the player is logging in, is in a battle or changes the scene, so that no notice may open. */
function isPlayerBusy(): boolean {
  const { PanelManage, SceneManage } = ManageBasis;
  const { CurrSceneID: scene } = SceneManage;
  const isChangingScene = () => PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  return scene === SceneType.LOGIN || scene === SceneType.BATTLE || isChangingScene();
}

/**
 * A notice about legendary heroes must not show those of the previous event, which may still be stored. The new heroes
 * are requested as soon as they have come.
 */
function updateLegends(noticeId: number): void {
  if (activityOf(noticeId) === LEGENDS_ACTIVITY) GodHeroLogic.GodHeroDailyInfos = [];
  if (noticeId === LEGENDS_CAME) GodHeroLogic.sendHeroAttackResetReq(Legends.WEEKLY);
}

/** Id of the treasure that the boss leaves when the players have defeated him. */
function treasureOfBoss(): number {
  const bossId = WorldBossData.inst.worldBossInfo?.bossId ?? 0;
  return TemplateReader.getTemplateById(TemplateReader.HLBOSS, bossId)?.killBox ?? 0;
}

/** The kinds of chests in the treasure that a notice is about: the king's treasure (`treasureId`) or that of a boss. */
function chestsOf({ id, rewards_show }: Notice, treasureId: number): Chest[] {
  const shownTreasure = id === BOSS_CHESTS ? treasureOfBoss() : treasureId;
  const treasureRow = TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, shownTreasure);
  // The notice has one reward for each kind of chest, in the same order.
  const rewards = splitList(rewards_show);
  return readChests(treasureRow)
    .map((chest, kind) => ({ ...chest, reward: rewards[kind] }))
    .filter(({ count }) => count > 0);
}

/** The time until a mission ends, or until it begins if it is only announced. */
function missionTimeText(mission: Mission | undefined): string {
  const { refreshTime: begin = 0, settlementTime: end = 0 } = mission ?? {};
  const deadline = end || begin;
  if (!deadline) return '';
  const timeLeft = ComFunConfig.frameTime(Math.max(deadline - CharData.time, 0));
  return TemplateReader.getLanguageById2(end ? Text.MISSIONS_END_IN : Text.MISSION_OPENS_IN, timeLeft);
}

/** Announces that an event has begun or will begin soon, and leads to the event. */
export class ActivityOpenning extends QF_Window<'ActivityOpen/com_openning'> {
  private notice!: Notice;
  private startTime = 0;
  private lines: string[] = [];
  private readonly legends = new NoticeLegends(this.view, () => this.closeInterface());
  private figure: { hero: string; moves: string[][]; skeleton: Skeleton | null } | null = null;

  constructor() {
    super('ActivityOpen/com_openning');
    const { view } = this;
    view.getChild('btn_wait').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_go').onClick(this, this.GoTo);
    view.getChild('lst_desc').setRenderer(this, this.ShowDescInfo);
  }

  /** Draws a line of the description, which may contain a placeholder for the time left. */
  private ShowDescInfo(index: number, line: UiOf<'ActivityOpen/com_openning.lst_desc_item'>): void {
    const timeText = TimeUtil.numberToTime(Math.max(this.timeLeft, 0));
    line.getChild('text_desc').text = TemplateReader.formate2(this.lines[index], [timeText]);
  }

  /** Shows the notice `record.ActivityNowID`. A notice never interrupts a battle and does not reopen by itself. */
  override onDisplay(record: ActivityOpenningParam): boolean {
    super.onDisplay(record);
    const notice = getNowTmById(record.ActivityNowID);
    if (record.isBack() || isPlayerBusy() || !notice) return false;
    this.notice = notice;
    this.startTime = record.ActivityStartTime;
    updateLegends(notice.id);
    this.show();
    timer.loop(MS_BETWEEN_UPDATES, this, this.UpData);
    this.listen();
    return true;
  }

  /** Redraws the parts of the notice when their data change. */
  private listen(): void {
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
      GameEventManager.onMsg(reply, this, this.showLegends);
    GameEventManager.on(E.LEGION_EXIT, this, this.eventLegionExit);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
  }

  override onHide(): void {
    const notAgainToday = this.view.getChild('btn_clsoe2');
    if (this.notice && notAgainToday.selected) hideForToday(this.notice.id);
    notAgainToday.selected = false;
    super.onHide();
    this.removeFigure();
  }

  /** Draws the notice: its event, the description, the rewards, and a part that depends on the kind of event. */
  private show(): void {
    const { view, notice } = this;
    const { state: look, desc, bg } = notice;
    view.setPage('type', look);
    this.clearPreviousNotice();
    this.showEvent();
    const picture = view.getChild('gp_picture');
    picture.getChild('icon').url = ResConfig.getActivityOpenBg(bg);
    picture.getChild('icon1').url = look === Look.BOSS ? ResConfig.getActivityOpenBg(GROUND_OF_BOSS) : '';
    this.showRewards();
    this.lines = splitList(desc, '|');
    view.getChild('lst_desc').numItems = this.lines.length;
    // Each of these draws only its own kind of notice: a treasure, legendary heroes or boxes, and a countdown.
    this.PalacePage();
    this.showLegends();
    this.eventTimeUpdate();
    // If the boss of this evening is known, he is shown instead of the notice's own hero.
    const boss = look === Look.BOSS ? WorldBossData.inst.worldBossInfo?.heroId : 0;
    this.setFigure(boss ? String(boss) : notice.spineID);
  }

  /** Removes the legendary hero, and the place and chests of a treasure, which not every notice has. */
  private clearPreviousNotice(): void {
    this.legends.showHero(false);
    this.view.getChild('text_position').text = '';
    this.view.getChild('lis_kuang').numItems = 0;
  }

  /** Lists the rewards of the event. For some events, these are the heroes that the player can get there now. */
  private showRewards(): void {
    const { id, rewards_show: usualRewards } = this.notice;
    const rewards = heroesOfNotice(id) ?? splitList(usualRewards);
    const list = this.view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => this.ShowRewardsInfo(slot, rewards[index]);
    list.numItems = rewards.length;
  }

  /** Shows the name of the activity or game feature that the notice is about, and the time of the activity. */
  private showEvent(): void {
    const { id, functionID, OpenFun } = this.notice;
    // Auctions are no activities: their notices show the name of the game feature.
    const activity = OpenFun === AUCTION_CHECK ? null : getDataByDefineID(activityOf(id));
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
    const hasNames = this.notice.state === Look.NAMED_REWARDS;
    slot.setPage('c_name', hasNames ? RewardName.SHOWN : RewardName.HIDDEN);
  }

  // Remaining time of the event

  /** Seconds until the event ends, or until a war begins that is only announced. */
  private get timeLeft(): number {
    const war = FourServerWarLogic.inst;
    if (this.notice.id === WAR_IS_COMING) return war.getStarTime() - CharData.time;
    if (this.notice.id === WAR_IS_ON) return war.getEndTime() - CharData.time;
    return this.startTime + this.notice.timeLast - CharData.time;
  }

  private get isOver(): boolean {
    const { notice, startTime } = this;
    // Notices for auctions and sieges have no start time: `isDue` checks whether their event is over.
    if (!startTime) return !!notice.OpenFun && !isDue(notice);
    return this.timeLeft < 0;
  }

  /** Closes the notice when its event is over. Until then, updates the time in the description. */
  private UpData(): void {
    if (this.isOver) this.closeWithPopups();
    else this.view.getChild('lst_desc').numItems = this.lines.length;
  }

  /** Updates the countdown every second. Each kind of notice has its own countdown. */
  private eventTimeUpdate(): void {
    const { id, state: look } = this.notice;
    if (look === Look.MISSIONS) this.showAllMissions();
    if (look === Look.TREASURE) this.showGathering();
    if (look === Look.BOXES) this.view.getChild('text_time_begin').text = this.legends.countBoxes();
    if (look === Look.LEGENDS) this.showLegendCountdown();
    if (id === WAR_IS_COMING) this.showWarCountdown(WAR_STARTS_IN_TEXT);
    if (id === WAR_IS_ON) this.showWarCountdown(WAR_ENDS_IN_TEXT);
  }

  /** Shows the missions of the whole legion, and those of the player. */
  private showAllMissions(): void {
    const { view } = this;
    const { aryTaskPublic, aryTaskPrivate } = ManageBasis.classes.LegionData.inst.m_pLegionMission_Daily;
    this.showMissions(view.getChild('text_name1'), view.getChild('text_time1'), PUBLIC_MISSIONS_TEXT, aryTaskPublic);
    this.showMissions(view.getChild('text_name2'), view.getChild('text_time2'), OWN_MISSIONS_TEXT, aryTaskPrivate);
  }

  /** Shows the time until the legendary heroes come or leave. Closes the notice when this week's event is over. */
  private showLegendCountdown(): void {
    const isEventOn = this.legends.countHeroes();
    if (!isEventOn) this.closeWithPopups();
  }

  private showWarCountdown(text: TextId): void {
    const timeText = ComFunConfig.frameTime(Math.max(this.timeLeft, 0));
    this.view.getChild('text_time_begin').text = TemplateReader.getLanguageById2(text, timeText);
  }

  /** Lists the legendary heroes or the reward boxes on the field map, if the notice is about them. */
  private showLegends(): void {
    const { state: look } = this.notice;
    if (look === Look.LEGENDS) this.legends.refrehsGodHero();
    if (look === Look.BOXES) this.legends.refrehsGodBox();
  }

  /** The treasure of the king or of a boss that the notice is about. */
  private get treasure() {
    return PalaceData.inst.getTreasureInfo(this.notice.id === BOSS_CHESTS ? BOSS_TREASURE : KINGS_TREASURE);
  }

  /** Shows where the treasure of the king or of a boss is, and its chests. */
  private PalacePage(): void {
    const { treasure, notice, view } = this;
    if (notice.state !== Look.TREASURE || !treasure) return;
    const { area, distance } = treasurePlace(treasure.AreaPos);
    view.getChild('text_position').text = `${area?.name ?? ''}${distance}`;
    const chests = chestsOf(notice, treasure.treasureId);
    const list = view.getChild('lis_kuang');
    list.itemRenderer = (index: number, item: ChestItem) => this.ShiwKuangRemder(item, chests[index]);
    list.numItems = chests.length;
  }

  /** Draws a kind of chest: its level, how many there are, and a reward that it can hold. */
  private ShiwKuangRemder(item: ChestItem, { element, count, reward }: Chest): void {
    const level = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element)?.lv ?? 1;
    item.setPage('c_lv', level - 1);
    item.getChild('title').text = String(count);
    const slot = item.getChild('com_slot');
    slot.visible = !!reward;
    if (reward) ComSlot.setComSlot(slot, reward);
  }

  /** Shows the time until the players can gather at the treasure, and then the time until the gathering ends. */
  private showGathering(): void {
    const { treasure } = this;
    const { time: now } = CharData;
    const isAnnounced = !!treasure && now < treasure.NoticeTime;
    const deadline = isAnnounced ? treasure.NoticeTime : (treasure?.EndTime ?? 0);
    const text = isAnnounced ? Text.GATHERING_OPENS_IN : Text.GATHERING_ENDS_IN;
    this.view.getChild('text_time').text =
      deadline > now ? TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(deadline - now)) : '';
  }

  /**
   * Shows how many missions of the legion or of the player are completed, and the time until the last one ends or
   * begins.
   */
  private showMissions(
    countField: { text: string },
    timeField: { text: string },
    text: TextId,
    allMissions: readonly Mission[],
  ): void {
    // Missions that are only announced have no end yet. They are left out while others are running.
    const running = allMissions.filter(({ settlementTime: end }) => end);
    const missions = running.length ? running : allMissions;
    const completed = missions.filter(({ aryCity }) => aryCity.some(([, state]) => state === CITY_DONE)).length;
    countField.text = TemplateReader.getLanguageById2(text, this.frameColorCurrAndMax(completed, missions.length));
    timeField.text = missionTimeText(missions.at(-1));
  }

  /** "count/total"; the count is red as long as it is lower. */
  private frameColorCurrAndMax(count: number, total: number): string {
    const isComplete = count >= total;
    const countText = isComplete
      ? String(count)
      : ComFunConfig.frameColor(String(count), GameDataConfig.RGB_C_JINGSHIHONGColor);
    return `${countText}/${total}`;
  }

  // The animated hero

  /** Shows an animated hero. `text` is "hero" or "hero|movement:seconds,…". The movements are played in turn. */
  private setFigure(text: string): void {
    this.removeFigure();
    const [hero, movements = ''] = text.split('|');
    if (!Number(hero)) return;
    this.figure = { hero, moves: ComFunConfig.StringToArray3(movements), skeleton: null };
    this.showFigure();
  }

  /** Creates the animated hero. If his pictures are still loading, this is called again when they have arrived. */
  private showFigure(): void {
    const { figure } = this;
    if (!figure || figure.skeleton) return;
    figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.hero);
    if (!figure.skeleton) return;
    figure.skeleton.scale.set(FIGURE_SCALE);
    this.view.getChild('gp_picture').getChild('lod_spine').node.addChild(figure.skeleton);
    this.SpineStateTimeLoop(0);
  }

  /** Repeats a movement of the hero for its seconds, and then begins the next one. */
  private SpineStateTimeLoop(index: number): void {
    const { skeleton, moves: movements = [] } = this.figure ?? {};
    const [movement = DEFAULT_MOVEMENT, seconds] = movements[index] ?? [];
    const hasMovement = skeleton?.play(movement, true);
    if (!hasMovement) skeleton?.play(DEFAULT_MOVEMENT, true);
    if (movements.length > 1)
      timer.once(Number(seconds) * 1000, this, this.SpineStateTimeLoop, [(index + 1) % movements.length]);
  }

  private removeFigure(): void {
    timer.clear(this, this.SpineStateTimeLoop);
    this.figure?.skeleton?.destroy();
    this.figure = null;
  }

  // Leaving the window

  /** Closes the notice and leads to its event. */
  private GoTo(): void {
    const { id, pl_id, pl_param } = this.notice;
    if (id === LEGION_MISSIONS) {
      this.openLegionMissions();
      return;
    }
    // Windows that open automatically after a login must not cover the event.
    ManageBasis.PopPanelLogic.stopPopPanel();
    HideAllActivityNotice();
    if (activityOf(id) === CITY_ATTACKS) this.goToAttackedCity();
    else ManageBasis.PanelManage.Jump(pl_id, pl_param, this);
  }

  /** Opens the window of the legion, and then that of its missions. */
  private openLegionMissions(): void {
    openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LegionTab.TASKS });
    openPanel(PanelManageIdx.LEGION_MISSION);
    this.closeInterfaceAndRestore();
  }

  /** Shows a city that an army of computer players attacks: a random city before the battles, then the weakest city. */
  private goToAttackedCity(): void {
    const { CityData, CityWarLogic } = ManageBasis.classes;
    const areBattlesRunning = CityData.inst.isNpcAtkStart();
    if (areBattlesRunning) {
      // The server chooses the city. This listener is added only now, because `HideAllActivityNotice` has closed the
      // window and removed earlier ones.
      GameEventManager.once(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.eventCityWarGetMinNum);
      CityWarLogic.sendCityWarGetMinNumReq();
      return;
    }
    const onlyCleared = true;
    const attackedCities = CityData.getNpcAtkCityList(onlyCleared);
    const randomCity = attackedCities[Math.floor(Math.random() * attackedCities.length)] ?? 0;
    this.leaveForCity(randomCity);
  }

  private eventCityWarGetMinNum(weakestCity: number): void {
    this.leaveForCity(weakestCity);
  }

  /** Shows a city on the world map. `city` is 0 if no city is attacked. */
  private leaveForCity(city: number): void {
    if (city <= 0) return;
    this.closeInterface();
    showCity(city);
  }

  private eventLegionExit(): void {
    if (this.notice.id === LEGION_MISSIONS) this.closeInterfaceAndRestore();
  }

  /** The window shrinks into the button that opens the list of events. */
  override closeInterfaceAndRestore(): void {
    const button = ManageBasis.classes.MainUnderUI.inst?.getBtn('shijian') ?? null;
    if (button?.visible) this.playHideAnim2(0, button);
    else super.closeInterfaceAndRestore();
  }
}
