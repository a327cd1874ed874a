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
import { readRange, treasurePlace } from '../../court/treasurePlace';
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
import { getNowTmById, HideAllActivityNotice, isDue, type Notice, hideForToday } from '../openingNotices';

/** `OpenFun` of notices for auctions. Their ids contain the type of the auction, not the id of an activity. */
const AUCTION_CHECK = 'OpenFun5';
const PUBLIC_MISSIONS_TEXT = 601711;
const OWN_MISSIONS_TEXT = 601712;
const WAR_STARTS_IN_TEXT = 1106135;
const WAR_ENDS_IN_TEXT = 1106136;
const WAR_IS_COMING = 9260001;
const WAR_IS_ON = 9260002;
const LEGION_MISSIONS = 607001;
const BOSS_CHESTS = 606021;
/**
 * The ids of all notices about legendary heroes begin with `LEGENDS_ACTIVITY`. When the notice `LEGENDS_CAME` opens,
 * the window requests the heroes from the server.
 */
const LEGENDS_ACTIVITY = 118;
const LEGENDS_CAME = 11801;
const ATTACKED_CITIES = 42;
const MS_BETWEEN_UPDATES = 400;
const GROUND_OF_BOSS = 'zcboss';
const FIGURE_SCALE = 0.9;

enum Look {
  NAMED_REWARDS = 1,
  MISSIONS = 5,
  TREASURE = 6,
  BOSS = 7,
  BOXES = 10,
  LEGENDS = 13,
}

type Chest = UiOf<'ActivityOpen/com_openning.lis_kuang_item'>;

interface Missions {
  aryCity: readonly (readonly [number, number])[];
  refreshTime: number;
  settlementTime: number;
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

  override onDisplay(record: ActivityOpenningParam): boolean {
    super.onDisplay(record);
    const { PanelManage, SceneManage } = ManageBasis;
    const notice = getNowTmById(record.ActivityNowID);
    const { CurrSceneID: scene } = SceneManage;
    const isBusy =
      scene === SceneType.LOGIN ||
      scene === SceneType.BATTLE ||
      PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (record.isBack() || isBusy || !notice) return false;
    this.notice = notice;
    this.startTime = record.ActivityStartTime;
    if (Math.floor(notice.id / 100) === LEGENDS_ACTIVITY) GodHeroLogic.GodHeroDailyInfos = [];
    if (notice.id === LEGENDS_CAME) GodHeroLogic.sendHeroAttackResetReq(Legends.WEEKLY);
    this.show();
    timer.loop(MS_BETWEEN_UPDATES, this, this.UpData);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.eventTimeUpdate);
    GameEventManager.on(GameEventType.PALACE_TREASURE_UPDATA, this, this.PalacePage);
    const { API } = Proto;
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
    GameEventManager.on(GameEventType.LEGION_EXIT, this, this.eventLegionExit);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
    return true;
  }

  override onHide(): void {
    if (this.notice && this.view.getChild('btn_clsoe2').selected) hideForToday(this.notice.id);
    this.view.getChild('btn_clsoe2').selected = false;
    super.onHide();
    this.removeFigure();
  }

  private show(): void {
    const { view, notice } = this;
    const { id, state, desc, rewards_show, bg, functionID, OpenFun } = notice;
    view.setPage('type', state);
    const activity = OpenFun === AUCTION_CHECK ? null : getDataByDefineID(Math.floor(id / 100));
    const feature = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionID);
    this.setTitle({ strTitle: activity?.temActivityDefine.name ?? feature?.name ?? '' });
    const text = (time: number) => TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm);
    view.getChild('text_activitytime').text =
      activity && activity.endTime > 0
        ? TemplateReader.getLanguageById2(Text.FROM_TO, text(activity.startTime), text(activity.endTime))
        : '';
    const picture = view.getChild('gp_picture');
    picture.getChild('icon').url = ResConfig.getActivityOpenBg(bg);
    picture.getChild('icon1').url = state === Look.BOSS ? ResConfig.getActivityOpenBg(GROUND_OF_BOSS) : '';
    // Hides the hero of an earlier notice.
    this.legends.showHero(false);
    const rewards = heroesOfNotice(id) ?? splitList(rewards_show);
    const list = view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => this.ShowRewardsInfo(slot, rewards[index]);
    list.numItems = rewards.length;
    this.lines = splitList(desc, '|');
    view.getChild('lst_desc').numItems = this.lines.length;
    view.getChild('text_position').text = '';
    view.getChild('lis_kuang').numItems = 0;
    this.PalacePage();
    this.showLegends();
    this.eventTimeUpdate();
    // If the boss of this evening is known, he is shown instead of the notice's own hero.
    const boss = state === Look.BOSS ? WorldBossData.inst.worldBossInfo?.heroId : 0;
    this.setFigure(boss ? String(boss) : notice.spineID);
  }

  private ShowRewardsInfo(slot: UiComponent, reward: string): void {
    ComSlot.setComSlot(slot, reward).setOnClick(true);
    slot.setPage('c_name', this.notice.state === Look.NAMED_REWARDS ? 0 : 1);
  }

  // Remaining time of the event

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

  private UpData(): void {
    if (this.isOver) this.closeWithPopups();
    else this.view.getChild('lst_desc').numItems = this.lines.length;
  }

  private eventTimeUpdate(): void {
    const { view, notice } = this;
    if (notice.state === Look.MISSIONS) {
      const { aryTaskPublic, aryTaskPrivate } = ManageBasis.classes.LegionData.inst.m_pLegionMission_Daily;
      this.showMissions(view.getChild('text_name1'), view.getChild('text_time1'), PUBLIC_MISSIONS_TEXT, aryTaskPublic);
      this.showMissions(view.getChild('text_name2'), view.getChild('text_time2'), OWN_MISSIONS_TEXT, aryTaskPrivate);
    }
    if (notice.state === Look.TREASURE) this.showGathering();
    if (notice.state === Look.BOXES) view.getChild('text_time_begin').text = this.legends.countBoxes();
    if (notice.state === Look.LEGENDS && !this.legends.countHeroes()) this.closeWithPopups();
    if (notice.id !== WAR_IS_COMING && notice.id !== WAR_IS_ON) return;
    view.getChild('text_time_begin').text = TemplateReader.getLanguageById2(
      notice.id === WAR_IS_ON ? WAR_ENDS_IN_TEXT : WAR_STARTS_IN_TEXT,
      ComFunConfig.frameTime(Math.max(this.timeLeft, 0)),
    );
  }

  private showLegends(): void {
    const { state } = this.notice;
    if (state === Look.LEGENDS) this.legends.refrehsGodHero();
    if (state === Look.BOXES) this.legends.refrehsGodBox();
  }

  private get treasure() {
    return PalaceData.inst.getTreasureInfo(this.notice.id === BOSS_CHESTS ? BOSS_TREASURE : KINGS_TREASURE);
  }

  /** Shows where the treasure of the king or of a boss is, and its chests. */
  private PalacePage(): void {
    const { treasure } = this;
    if (this.notice.state !== Look.TREASURE || !treasure) return;
    const { area, distance } = treasurePlace(treasure.AreaPos);
    this.view.getChild('text_position').text = `${area?.name ?? ''}${distance}`;
    const boss = TemplateReader.getTemplateById(TemplateReader.HLBOSS, WorldBossData.inst.worldBossInfo?.bossId ?? 0);
    const chestRow = this.notice.id === BOSS_CHESTS ? boss?.killBox : treasure.treasureId;
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, chestRow ?? 0);
    const shown = splitList(this.notice.rewards_show);
    const chests = readRange(row)
      .map((chest, at) => ({ ...chest, reward: shown[at] }))
      .filter(({ count }) => count > 0);
    const list = this.view.getChild('lis_kuang');
    list.itemRenderer = (index: number, chest: Chest) => this.ShiwKuangRemder(chest, chests[index]);
    list.numItems = chests.length;
  }

  private ShiwKuangRemder(
    chest: Chest,
    { element, count, reward }: ReturnType<typeof readRange>[number] & { reward?: string },
  ): void {
    const level = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element)?.lv ?? 1;
    chest.setPage('c_lv', level - 1);
    chest.getChild('title').text = String(count);
    const slot = chest.getChild('com_slot');
    slot.visible = !!reward;
    if (reward) ComSlot.setComSlot(slot, reward);
  }

  private showGathering(): void {
    const { treasure } = this;
    const { time: now } = CharData;
    const [text, end] =
      treasure && now < treasure.NoticeTime
        ? [Text.GATHERING_OPENS_IN, treasure.NoticeTime]
        : [Text.GATHERING_ENDS_IN, treasure?.EndTime ?? 0];
    this.view.getChild('text_time').text =
      end > now ? TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(end - now)) : '';
  }

  private showMissions(
    name: { text: string },
    time: { text: string },
    text: TextId,
    missionsOfGroup: readonly Missions[],
  ): void {
    const running = missionsOfGroup.filter(({ settlementTime }) => settlementTime);
    // While some missions are running, missions that are only announced are left out.
    const missions = running.length ? running : missionsOfGroup;
    const open = missions.filter(({ aryCity }) => aryCity.some(([, state]) => state === 1)).length;
    name.text = TemplateReader.getLanguageById2(text, this.frameColorCurrAndMax(open, missions.length));
    const { refreshTime = 0, settlementTime = 0 } = missions.at(-1) ?? {};
    const deadline = settlementTime || refreshTime;
    time.text = deadline
      ? TemplateReader.getLanguageById2(
          settlementTime ? Text.MISSIONS_END_IN : Text.MISSION_OPENS_IN,
          ComFunConfig.frameTime(Math.max(deadline - CharData.time, 0)),
        )
      : '';
  }

  private frameColorCurrAndMax(count: number, total: number): string {
    return count < total
      ? `${ComFunConfig.frameColor(String(count), GameDataConfig.RGB_C_JINGSHIHONGColor)}/${total}`
      : `${count}/${total}`;
  }

  // The animated hero

  /** `text` is "hero" or "hero|movement:seconds,…". The movements are played in turn. */
  private setFigure(text: string): void {
    this.removeFigure();
    const [hero, moves = ''] = text.split('|');
    if (!Number(hero)) return;
    this.figure = { hero, moves: ComFunConfig.StringToArray3(moves), skeleton: null };
    this.showFigure();
  }

  private showFigure(): void {
    const { figure } = this;
    if (!figure || figure.skeleton) return;
    figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.hero);
    if (!figure.skeleton) return;
    figure.skeleton.scale.set(FIGURE_SCALE);
    this.view.getChild('gp_picture').getChild('lod_spine').node.addChild(figure.skeleton);
    this.SpineStateTimeLoop(0);
  }

  private SpineStateTimeLoop(index: number): void {
    const { skeleton, moves = [] } = this.figure ?? {};
    const [name, seconds] = moves[index] ?? [];
    if (!skeleton?.play(name ?? 0, true)) skeleton?.play(0, true);
    if (moves.length > 1)
      timer.once(Number(seconds) * 1000, this, this.SpineStateTimeLoop, [(index + 1) % moves.length]);
  }

  private removeFigure(): void {
    timer.clear(this, this.SpineStateTimeLoop);
    this.figure?.skeleton?.destroy();
    this.figure = null;
  }

  // Leaving the window

  private GoTo(): void {
    const { id, pl_id, pl_param } = this.notice;
    const { classes, PanelManage, PopPanelLogic } = ManageBasis;
    if (id === LEGION_MISSIONS) {
      openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LegionTab.TASKS });
      openPanel(PanelManageIdx.LEGION_MISSION);
      this.closeInterfaceAndRestore();
      return;
    }
    PopPanelLogic.stopPopPanel();
    HideAllActivityNotice();
    if (Math.floor(id / 100) === ATTACKED_CITIES) {
      const { CityData, CityWarLogic } = classes;
      const attacked = CityData.getNpcAtkCityList(true);
      if (CityData.inst.isNpcAtkStart()) {
        // Listens again, because hiding the window has removed its listeners.
        GameEventManager.once(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.eventCityWarGetMinNum);
        CityWarLogic.sendCityWarGetMinNumReq();
      } else this.eventCityWarGetMinNum(attacked[Math.floor(Math.random() * attacked.length)] ?? 0);
    } else PanelManage.Jump(pl_id, pl_param, this);
  }

  private eventCityWarGetMinNum(city: number): void {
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
