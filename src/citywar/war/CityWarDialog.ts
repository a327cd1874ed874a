import { Container } from 'pixi.js';
import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { CharData } from '../../player/CharData';
import { flyRewardsFrom } from '../../ui/widgets/flyRewards';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneMusicType } from '../../core/SceneMusicType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { BattleType } from '../../core/BattleType';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { Messages } from '../../generated/proto/messages';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { showCrusadeRewards } from '../../legion/crusade/crusadeRewards';
import { CrusadeReward, LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { isWarTime } from '../../legion/territory/cityActions';
import { Proto, type Reply } from '../../proto/Proto';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { MapDrag } from '../../ui/framework/MapDrag';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityLogic } from '../../worldmap/CityLogic';
import { CityState, DECLARED_FROM, Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { CityWarBattleField } from './CityWarBattleField';
import { CityWarButtons, type OneSide } from './CityWarButtons';
import { CityWarClock } from './CityWarClock';
import { battlefieldPicture, type CityWarData, LINES, TutorialWar } from './CityWarData';
import { CityRankCom } from './CityRankCom';
import type { CityWarDisUnit } from './CityWarDisUnit';
import type { CityWarGroupData } from './CityWarGroupData';
import type { CityWarSim } from './CityWarSim';
import { CityWarSkillsView } from './CityWarSkillsView';
import { CityWarUILogic, autoGroupsIn } from './CityWarUILogic';
import { ComCityWarGroup } from './ComCityWarGroup';
import type { GroupLineData } from './GroupLineData';
import { canJoinCrusade, crusadePhase, crusadeSide, isCrusade, sideIn } from './crusadeWar';
import { attackRefusal, ATTACKS_ALREADY_TEXT, attackWarning, isAtWar, isForDefenders, sideRefusal } from './joining';
import { type CityWarDialogData, ArmyListKind } from './warRecords';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { TroopsTab } from '../../core/panelTabs';
import { clamp } from '../../engine/clamp';
import { ChatLink } from '../../social/chatLinks';
import { Party } from './lineRules';

/** Width of the battlefield in pixels. On narrower screens the player can scroll it. */
const FIELD_WIDTH = 2350;
/** Interval at which groups that have reached their grid get the next one. */
const MS_BETWEEN_GOALS = 100;
const BATTLE_SOUND = 128;
const SCROLL_MS = 1000;
/** Argument of `Callback.of`: the callback can run more than once. */
const CAN_BE_REPEATED = false;
const COUNT_UP_MS = 600;
/** Number of other players' groups of the automatic city war that are shown at the city. */
const MOST_IDLE_SHOWN = 30;
const GUARDS_TEXT = 101005;
const HELP_TEXT = 9900275;
const ATTACKERS_TEXT = 501013;
const WAR_BEGINS_TEXT: TextId = 503002;
const BATTLE_ENDS_TEXT: TextId = 503003;
const SAYS_ATTACK_TEXT = 1001025;
const SAYS_DEFEND_TEXT = 1001026;
/** Hero who speaks the advice in the dialogue window. */
const ADVISER_HERO = 1019;
/** Value of `goal` for which the clock is hidden. */
const NO_GOAL = 0;
/** Value of `citybt` if no side was suggested to the player. */
const NO_SUGGESTION = -1;
const OTHERS_CITY_TEXT = 503063;
const NO_RETREAT_TEXT = 2515;
const ASK_ATTACKERS_TEXT = 106102;
const ASK_DEFENDERS_TEXT = 106103;
/** Links in the legion's chat that call its members to a war. */
const CALLS_TO_WAR: readonly number[] = [ChatLink.CALL_TO_ATTACK, ChatLink.CALL_TO_DEFENCE];
/** Id of the mission that unlocks the automatic city war. */
const AUTO_WAR_MISSION = 1011;
const MS_BETWEEN_FLIGHTS = 50;
/** Pixels between the city's name and its level. */
const LEVEL_GAP = 10;
/** Windows that close together with the war scene. */
const WAR_WINDOWS = [
  PanelManageIdx.CITY_WAR_BATTLE,
  PanelManageIdx.CITY_WAR_GROUPINFO,
  PanelManageIdx.CITY_WAR_INFO,
  PanelManageIdx.COMMON_GROUP_DISPATCH,
  PanelManageIdx.CITY_WAR_SKILL,
  PanelManageIdx.CITY_WAR_SKILL_INFO,
];
const { API } = Proto;

/** What the clock counts down to: the end of the battle, or the begin of the next one. `goal`: server time in seconds. */
const warPhase = (
  { batEndTime, timeLeft, warType }: CityWarData,
  isFighting: boolean,
): ReturnType<typeof crusadePhase> =>
  isFighting
    ? { goal: batEndTime, text: BATTLE_ENDS_TEXT }
    : { goal: timeLeft, text: warType === WarType.NPC ? Text.ATTACKS_IN : WAR_BEGINS_TEXT };

/** Scene of the war for a city. */
export class CityWarDialog extends QF_Dialog<'CityWar/CityWarScene'> {
  static inst: CityWarDialog | null = null;

  cityId = 0;
  cityData: CityCellData | null = null;
  /**
   * Side that was suggested to the player: 1 attack, 2 defence, -1 none. If his first tap chooses the other side, an
   * adviser may object.
   */
  citybt = -1;
  /** X position of the field at which its right end is at the right edge of the screen; 0 if it cannot be scrolled. */
  minBgX = 0;
  followCamera = false;
  loopMilsec = 0;
  dispatchType = 0;
  /** Whether the player has opened the dispatch window to revive fallen groups, not to send new ones. */
  private choosesFallen = false;
  override fit_mode = 'height' as const;

  private readonly field = this.view.getChild('com_field');
  private readonly above = this.field.getChild('com_field_up');
  private readonly ui = this.view.getChild('com_ui');
  private readonly effectLayer = new Container();
  private readonly cityRanCom = CityRankCom.create(this.ui.getChild('com_rank'));
  private readonly buttons = new CityWarButtons(this.ui);
  private readonly clock = new CityWarClock(this.ui.getChild('com_time'), (side) => this.onClickDeploy(side));
  private readonly cityWarUI = new CityWarUILogic(this, this.ui);
  /** Simulated war of the tutorial, while it is shown. */
  sim: CityWarSim | null = null;
  /** Server time in seconds at which the war was entered. */
  private enteredAt = 0;
  /** State of the city for which the scene was last redrawn. */
  private cityDataState = 0;
  /** Legion that held the city when the war was entered. */
  private firstHolder = 0;
  /** Whether the legion's chat has messages that the player has not seen. */
  private flag_chat = false;
  /** Whether groups of the automatic city war are walking about at the city. */
  private guajiSwitch = false;
  private readonly dragging = new MapDrag(this.field, () => (this.wasDragged = true));
  /** Whether the player has dragged the view. If so, the view no longer follows his groups. */
  private wasDragged = false;
  readonly com_battleField = new CityWarBattleField(
    this.field.getChild('com_layer_shadown'),
    this.above.getChild('com_layer_hp'),
    this.above.getChild('com_pop'),
  );
  private readonly skills = new CityWarSkillsView(
    this.ui,
    this.above,
    this.com_battleField,
    this.effectLayer,
    () => this.cityData,
  );

  constructor() {
    super('CityWar/CityWarScene');
    CityWarDialog.inst = this;
    const { ui, above, field } = this;
    ui.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    ui.getChild('btn_information').onClick(this, this.onClickHelp);
    ui.getChild('btn_l').onClick(this, this.onClickDeploy, [Side.ATTACK]);
    ui.getChild('btn_r').onClick(this, this.onClickDeploy, [Side.DEFENCE]);
    ui.getChild('btn_withdrawl').onClick(this, this.onClickRetreatAll, [Side.ATTACK]);
    ui.getChild('btn_withdrawr').onClick(this, this.onClickRetreatAll, [Side.DEFENCE]);
    ui.getChild('btn_info').onClick(this, () => CityWarLogic.getCityArmyListReq(this.cityId, this));
    ui.getChild('btn_chat').onClick(this, this.openChat);
    ui.getChild('btn_recommendHero').onClick(this, this.onClickRecommend);
    ui.getChild('btn_assemblyL').onClick(this, this.onClickAssembly, [Side.ATTACK]);
    ui.getChild('btn_assemblyR').onClick(this, this.onClickAssembly, [Side.DEFENCE]);
    ui.getChild('btn_cityskill').onClick(this, () => openPanel(PanelManageIdx.CITY_WAR_SKILL));
    ui.getChild('btn_h').onClick(this, this.autoSet);
    ui.getChild('btn_giveup').onClick(this, this.giveUp);
    ui.getChild('btn_rank').onSwitch(this, this.toggleRank);
    ui.getChild('com_box').onClick(this, this.openBox);
    ui.getChild('Btn_Jump').onClick(this, () => this.sim?.jump());
    field.on('down', this, this.startDragging);
    (['gra_line1', 'gra_line2', 'gra_line3'] as const).forEach((name, line) => {
      const { x, y, width } = above.getChild(name);
      CityWarLogic.lineWidth[line] = width / CityWarLogic.GRID_NUM_LINE;
      CityWarLogic.lineX[line] = x;
      CityWarLogic.lineY[line] = y;
      CityWarLogic.moveSpeed[line] = CityWarLogic.getFrameMoveSpeed(line);
    });
    field.getChild('container').node.addChild(this.com_battleField, this.effectLayer);
    this.com_battleField.onTapped = (group) => this.showGroup(group);
  }

  private get war(): CityWarData {
    return CityWarLogic.cityWarData!;
  }

  // Opening and drawing the scene

  /** Opens the scene of the war in `record`, which was loaded before. */
  override onDisplay(record: CityWarDialogData): boolean {
    const { cityData: war, citybt: suggestedSide, isSceneBack: comesFromOtherScene, isPanelBack: wasHidden } = record;
    if (!war) return false;
    if (comesFromOtherScene) {
      // `record` is old, so load the war again. The reply opens this scene.
      CityWarLogic.cityWarEnter(war.cityId);
      return false;
    }
    // While the scene was hidden, it has missed changes of the war.
    if (wasHidden) CityWarLogic.reloadWar(war.cityId, NO_SUGGESTION);
    this.citybt = suggestedSide;
    super.onDisplay(record);
    this.refreshAll(war);
    QF_SoundManager.playerMusic(SceneMusicType.CITYBATTLE);
    if (SysGameConfig.GUIDE_ONGOING) this.continueTutorial();
    this.listenToChanges();
    this.showChatDot();
    const isTutorialWar = !!war.guideState;
    if (!isTutorialWar) CityWarLogic.cityWarAtkNpcRankReq();
    return true;
  }

  /** The tutorial waits for this scene. Its warning, a flashing screen, is no longer needed. */
  private continueTutorial(): void {
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.CITY_WAR_DLG]);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
  }

  /** Keeps the open scene up to date when the city, groups, skills, chat messages or the ranking change. */
  private listenToChanges(): void {
    // Groups do not move while the page is hidden: reload the war when the page is shown again.
    stage.on('visibility', this, () => {
      if (stage.shown && this.parent && !this.war.guideState) CityWarLogic.reloadWar(this.cityId, CityWarLogic.CityBt);
    });
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.cityUpdate);
    GameEventManager.on(GameEventType.GROUPS_UPDATA, this, this.groupChanges);
    GameEventManager.on(GameEventType.CITY_WAR_ARMY_INFO, this, this.showArmies);
    GameEventManager.on(GameEventType.CHAT_UPDATE, this, this.chatUpdate);
    GameEventManager.on(GameEventType.CHAT_RED_DOT_UPDATE, this, this.showChatDot);
    GameEventManager.on(GameEventType.CITY_SKILL_UPDATE, this, () => this.skills.update());
    GameEventManager.onMsg(API.ProtoCityWar_CityWarPushCityTechReq, this, () => this.skills.update());
    GameEventManager.onMsg(API.ProtoCityWar_CityWarAtkNpcRankReq, this, this.rankFresh);
  }

  /** Closes the scene with its windows. The tutorial's simulated war ends too, because only this scene shows it. */
  override onHide(): void {
    super.onHide();
    this.hideWindows();
    this.clean();
    this.sim?.stop();
    this.sim = null;
    // The scene may still be dark, because a battle has just begun.
    this.cityWarUI.guajiSwitchFadeOutCom();
    this.followCamera = this.guajiSwitch = false;
    // The tutorial's war sets a higher speed.
    CityWarLogic.PLAY_SPEED = 1;
    QF_SoundManager.playerMusic(ManageBasis.SceneManage.CurrSceneID);
  }

  private hideWindows(): void {
    this.showRanking(false);
    for (const id of WAR_WINDOWS) ManageBasis.PanelManage.hidePanel(id);
  }

  /** Closes the windows of the war if it has ended since the city was in the state `stateBefore`. */
  private hideWindowsAfterWar(stateBefore: number): void {
    const wasAtWar = stateBefore >= CityState.FOUGHT_FOR;
    if (wasAtWar && !isAtWar(this.cityData)) this.hideWindows();
  }

  /** Removes all groups from the battlefield and stops their movement, before another war is drawn. */
  private clean(): void {
    timer.clearAll(this);
    Tween.clearAll(this.field);
    this.dragging.stop();
    this.com_battleField.clean();
  }

  /** Draws a war that has just been loaded, and starts its countdown and the movement of its groups. */
  refreshAll(war: CityWarData): void {
    this.clean();
    this.setWar(war);
    this.drawSides(war);
    this.com_battleField.init();
    this.startTimers();
    this.showProgress();
    this.showWherePlayerIsNeeded();
    // In the tutorial's war, the groups strike at each other before the battle begins.
    const areGroupsFighting = war.guideState === TutorialWar.WAITING || isAtWar(this.cityData);
    if (areGroupsFighting) QF_SoundManager.playOtherSound(BATTLE_SOUND);
    // Shows the groups of the automatic city war that wait here.
    this.guajiRefresh();
  }

  /** Draws the city with its owner, and the numbers of groups and the buttons of both sides. */
  private drawSides(war: CityWarData): void {
    this.showSkipButton(false);
    this.ui.getChild('com_head').getChild('txt_cityname').text = war.cityName;
    this.showCity();
    this.numRefresh(war);
    this.btnStateRefresh();
  }

  /** Shows the button to the ranking of an NPC attack, the skills that legions have used, and the countdown. */
  private showProgress(): void {
    this.cityUpData();
    this.skills.update();
    this.countDownLoop();
  }

  /** Chooses the part of the battlefield that the player sees first, and highlights the side on which he is needed. */
  private showWherePlayerIsNeeded(): void {
    // The view follows the player's groups again.
    this.wasDragged = false;
    this.bgPointRefresh();
    this.weekGuide();
  }

  private startTimers(): void {
    this.loopMilsec = 0;
    timer.frameLoop(1, this, this.frameLoop);
    timer.loop(1000, this, this.countDownLoop);
    timer.loop(SCROLL_MS, this, this.tweenScrollTo);
  }

  /** Makes `war` the war of this scene. The same war may have been loaded again: then its windows stay open. */
  private setWar(war: CityWarData): void {
    if (this.cityId !== war.cityId) this.leaveOtherCity(war);
    this.cityId = war.cityId;
    this.cityData = CityData.inst.getCityInfo(war.cityId);
    this.field.getChild('img_bg').url = battlefieldPicture(war);
    this.hideWindowsAfterWar(this.cityDataState);
    this.rememberCityState();
    // In a crusade, all members of the attacking legion are attackers, even without groups here.
    if (this.isCrusade) war.myType = crusadeSide(this.cityData);
  }

  /** Notes the time, and the state and the owner of the city, by which the scene notices later changes. */
  private rememberCityState(): void {
    this.enteredAt = Math.floor(CharData.time);
    this.cityDataState = this.cityData?.m_nState ?? CityState.PEACE;
    this.firstHolder = this.ownerId;
  }

  /** Closes the windows about the city that the scene has shown until now, and requests the ranking for `war`. */
  private leaveOtherCity(war: CityWarData): void {
    this.hideWindows();
    this.citybt = CityWarLogic.CityBt;
    // The ranking of the other city must not stay, so don't wait until the next request is due.
    const isForced = true;
    if (!war.guideState) CityWarLogic.cityWarAtkNpcRankReq(isForced);
  }

  /** Shows the city's level and owner, and the rewards for which players fight here. */
  private showCity(): void {
    const { ui } = this;
    this.showCityLevel();
    const owner = LegionData.getLegionSimpleInfo(this.ownerId);
    ui.setPage('c_flag', !!owner);
    ui.getChild('com_head').getChild('txt_name_r').text = this.defendersName(owner?.strName);
    this.showRewards();
    if (!owner) return;
    LegionLogic.updateLeginFlag(ui.getChild('com_flag'), owner.strFlagInfo, false, owner.nUID);
    ui.getChild('text_legion').text = owner.strIconName;
  }

  /** Uid of the legion that holds the city; 0 for none. */
  private get ownerId(): number {
    return this.cityData?.m_nLegionID ?? 0;
  }

  /** Name above the defenders. `ownerName`: name of the legion that holds the city now. */
  private defendersName(ownerName = ''): string {
    const { war } = this;
    const isTutorial = !!war.guideState;
    if (ownerName && !isTutorial) return ownerName;
    // `war.defName` was set when the war was entered. Since then, the city may have lost its owner.
    const hasSameOwner = this.ownerId === this.firstHolder;
    return (hasSameOwner && war.defName) || TemplateReader.getLanguageById(GUARDS_TEXT);
  }

  private showRewards(): void {
    this.refreshBoxDis();
    const crusadeRewards = this.ui.getChild('com_crusaderewards');
    crusadeRewards.visible = this.isCrusade;
    if (this.isCrusade)
      showCrusadeRewards(crusadeRewards.getChild('lst_rewards2'), crusadeRewards.getChild('lst_rewards1'), this.cityId);
  }

  /** Shows the city's level to the right of its name. The name is centred, so the place depends on its length. */
  private showCityLevel(): void {
    const head = this.ui.getChild('com_head');
    const level = head.getChild('text_city_lv');
    level.text = TemplateReader.getLanguageById2(Text.LEVEL_SHORT, this.cityData?.m_cityLevel ?? 1);
    const name = head.getChild('txt_cityname');
    const visibleWidth = Math.min(name.width, name.textWidth);
    level.x = name.x + (name.width + visibleWidth) / 2 + LEVEL_GAP;
  }

  /**
   * Updates the scene after a change of its city. `cityId`: 0 if several cities have changed. `rewards`: rewards that
   * the player has just claimed for the city.
   */
  private cityUpdate(cityId: number, rewards = ''): void {
    if (cityId && cityId !== this.cityId) return;
    if (rewards) this.boxFlayAni(rewards);
    // The player may have joined the war from another window.
    if (!this.war.end) this.war.myType = sideIn(this.war, this.cityData);
    this.showCity();
    this.btnStateRefresh();
    this.countDownLoop();
  }

  /** Opens the list of all armies in this war. The server sends it after a tap on "btn_info". */
  private showArmies(data: Reply<'ProtoCityWar_CityWarArmyListReq'>, cityId: number, asker: object): void {
    const isRequestedHere = asker === this && cityId === this.cityId;
    if (!isRequestedHere) return;
    const isForDefence = isForDefenders(this.war.myType, this.cityData);
    openPanel(PanelManageIdx.CITY_WAR_INFO, { data, cType: ArmyListKind.WITH_STRENGTHS, isForDefence });
  }

  // Position of the view

  /** Fits the battlefield to the screen. A field that is wider than the screen can be scrolled, others are centred. */
  override resize(): void {
    super.resize();
    // The base constructor calls `resize` before `field` is set.
    if (!this.field) return;
    const scale = this.view.scaleX;
    const shownFieldWidth = Math.floor(FIELD_WIDTH * scale);
    const canScroll = shownFieldWidth > stage.width;
    // In the units of the field.
    const screenWidth = stage.width / scale;
    this.minBgX = canScroll ? Math.ceil(screenWidth - FIELD_WIDTH) : 0;
    // The field can be dragged between `minBgX` and 0.
    this.dragging.region = { x: this.minBgX, y: 0, width: -this.minBgX, height: 0 };
    if (canScroll) this.setBgX(this.field.x);
    else this.centreField(screenWidth);
  }

  private centreField(screenWidth: number): void {
    const leftEdgeOfView = this.view.x / this.view.scaleX;
    this.field.setXY((screenWidth - FIELD_WIDTH) / 2 - leftEdgeOfView, 0);
  }

  /** Scrolls the battlefield: 0 shows its left end, `minBgX` its right end. */
  setBgX(x: number): void {
    const canScroll = this.minBgX < 0;
    if (canScroll) this.field.setXY(clamp(x, this.minBgX, 0), 0);
  }

  /** Scrolls until a point of the battlefield is in the middle of the screen. */
  setToMid(fieldX: number): void {
    this.setBgX(stage.width / this.view.scaleX / 2 - fieldX);
  }

  moveToMid(): void {
    this.setToMid(FIELD_WIDTH / 2);
  }

  /** X positions of the rearmost attacker, of the middle between both fronts, and of the rearmost defender. */
  getGroupX(): [number, number, number] {
    const positionsOf = (side: Party) =>
      this.war.groupDataArr
        .filter(({ party }) => party === side)
        .map(({ atGrid, atLine }) => CityWarLogic.getGridX(atGrid, atLine));
    const attackers = positionsOf(Party.ATTACK);
    const defenders = positionsOf(Party.DEFENCE);
    // A side without groups counts as standing at its end of the battlefield.
    if (!attackers.length) attackers.push(0);
    if (!defenders.length) defenders.push(FIELD_WIDTH);
    const middle = (Math.max(...attackers) + Math.min(...defenders)) / 2;
    return [Math.min(...attackers), middle, Math.max(...defenders)];
  }

  /** X position of the middle between the fronts of both sides. */
  private get frontX(): number {
    const [, front] = this.getGroupX();
    return front;
  }

  private startDragging(info: PointerInfo): void {
    const canScroll = this.minBgX !== 0;
    if (!canScroll) return;
    Tween.clearAll(this.field);
    this.dragging.start(info);
  }

  /** Scrolls smoothly to the groups that the player should see, until he drags the view himself. */
  private tweenScrollTo(): void {
    const canScroll = this.minBgX !== 0;
    if (!canScroll || this.wasDragged || this.dragging.isMoving) return;
    const halfScreen = stage.width / this.view.scaleX / 2;
    const goal = this.positionToShow(halfScreen);
    if (goal === null) return;
    const x = clamp(halfScreen - goal, this.minBgX, 0);
    Tween.to(this.field, { x }, SCROLL_MS);
  }

  /**
   * X position of the player's groups. If he has none here, that of the nearest group, but only if the screen shows no
   * group at all. Otherwise null: the view stays where it is. `halfScreen`: half of the screen's width.
   */
  private positionToShow(halfScreen: number): number | null {
    const groups = [...this.com_battleField.groupDisUnits.values()];
    const ownPositions = groups.filter(({ data }) => data?.self).map(({ x }) => x);
    if (ownPositions.length) return Math.max(...ownPositions);
    const distanceFromMiddle = ({ x }: { x: number }) => Math.abs(x + this.field.x - halfScreen);
    const [nearest] = groups.sort((a, b) => distanceFromMiddle(a) - distanceFromMiddle(b));
    const areAllOutOfView = !!nearest && distanceFromMiddle(nearest) >= halfScreen;
    return areAllOutOfView ? nearest.x : null;
  }

  /**
   * Chooses what the player sees first: the defenders' end of the battlefield if his legion holds the city, the front if
   * a battle is in progress, and otherwise the end at which groups stand.
   */
  private bgPointRefresh(): void {
    const { war, cityData } = this;
    const hasDefenders = war.guideState !== TutorialWar.WAITING && war.defLeft + war.defNpcLeft > 0;
    if (cityData?.isMyLegion()) this.showDefendersEnd();
    else if (isAtWar(cityData)) this.setToMid(this.frontX);
    else if (hasDefenders) this.showDefendersEnd();
    else this.showAttackersEnd();
  }

  private showAttackersEnd(): void {
    this.setBgX(0);
  }

  private showDefendersEnd(): void {
    this.setBgX(this.minBgX);
  }

  // Events on the battle lines

  getGroupDis(uid: string | number) {
    return this.com_battleField.getGroupDis(uid);
  }

  groupAdd(group: CityWarGroupData): void {
    this.com_battleField.place(group);
  }

  removeGroup(uid: string | number): void {
    this.com_battleField.remove(uid);
  }

  /** Shows a duel. `seconds`: its length at normal speed. */
  battleShow(seconds: number, ...groups: CityWarGroupData[]): void {
    this.com_battleField.clash((seconds * CityWarLogic.TICK_TIME) / CityWarLogic.PLAY_SPEED, groups);
  }

  /** Shows the end of a duel: the winner gets his rewards, and the loser falls. The winner can fall too. */
  battleResult(
    winUid: number,
    loseUid: number,
    winner?: CityWarGroupData,
    _loser?: CityWarGroupData,
    rewards = '',
  ): void {
    if (winner) this.com_battleField.battleReward(winner, rewards);
    // A victory can raise the winner's fatigue: update his health bar, which shows it.
    this.com_battleField.getGroupDis(winUid)?.refreshCityWar();
    // `winner` is missing if the group has left the war before the end of the duel.
    const canWinnerStay = !!winner?.hp;
    if (!canWinnerStay) this.com_battleField.fall(winUid);
    this.com_battleField.fall(loseUid);
  }

  /** Moves all groups on the battlefield. Called every frame. */
  private frameLoop(): void {
    const { war, com_battleField: field } = this;
    if (war.guideState === TutorialWar.WAITING) return;
    // The simulated war runs at double speed: its groups move twice in each frame.
    for (let move = 0; move < CityWarLogic.PLAY_SPEED; move++) this.moveGroups();
    // In the tutorial, the view follows the player's group. After its fall, the view shows the defenders' end.
    if (this.followCamera) {
      const ownGroup = [...field.groupDisUnits.values()].find(({ data }) => data?.self);
      this.setToMid(ownGroup?.x ?? FIELD_WIDTH);
    }
    for (const unit of field.guajiDisUnits.values()) unit.frameLoop();
  }

  /** Moves the groups in a battle on by one frame. Every 100 ms, those that have reached their grid get the next one. */
  private moveGroups(): void {
    const field = this.com_battleField;
    const intervalsBefore = Math.floor(this.loopMilsec / MS_BETWEEN_GOALS);
    this.loopMilsec += stage.lastFrameMs;
    const hasNewInterval = Math.floor(this.loopMilsec / MS_BETWEEN_GOALS) !== intervalsBefore;
    if (hasNewInterval) field.loop();
    for (const unit of field.groupDisUnits.values()) unit.frameLoop();
  }

  /** Removes the groups of the automatic city war that walk about at the city. */
  private removeWaitingGroups(): void {
    const removeGroups = () => this.com_battleField.guajiEnd();
    // The battle has just begun: darken the scene while the groups disappear.
    if (this.guajiSwitch) this.cityWarUI.guajiSwitchShow(removeGroups);
    else removeGroups();
    this.guajiSwitch = false;
  }

  /**
   * Shows the groups of the automatic city war that wait at the city: in a panel, and walking about on the battlefield
   * while no battle runs.
   */
  guajiRefresh(): void {
    const { cityData: city } = this;
    this.cityWarUI.init(city);
    this.cityWarUI.refreshGuaji();
    if (!city || isAtWar(city)) {
      this.removeWaitingGroups();
      return;
    }
    const ownGroups = autoGroupsIn(city);
    const othersGroups = [...city.m_PlayerAutoMap]
      .filter(([playerUid]) => playerUid !== CharData.playerUid)
      .flatMap(([, groups]) => groups);
    this.com_battleField.guajiRefresh(ownGroups, othersGroups.slice(0, MOST_IDLE_SHOWN));
    const areGroupsWalking = ownGroups.length + othersGroups.length > 0;
    this.guajiSwitch = areGroupsWalking;
  }

  // Numbers of groups, and buttons

  /** Shows how many groups each side has in all, and how many of them wait to enter each battle line. */
  numRefresh(war: CityWarData): void {
    const head = this.ui.getChild('com_head');
    head.getChild('txt_num_l').text = String(war.atkLeft);
    head.getChild('txt_num_r').text = String(war.defLeft);
    // The NPC groups of the defenders are counted apart.
    const { defNpcLeft: npcsLeft, defTotalNpc: npcCount } = war;
    head.getChild('txt_npcnum_r').text = npcCount ? `+ ${npcsLeft}/${npcCount}` : '';
    for (const line of LINES) {
      this.showWaiting('atk', line, war.atkLines[line]);
      this.showWaiting('def', line, war.defLines[line]);
    }
  }

  /** Shows how many groups wait for a battle line. If the player has a group among them, its leader is shown too. */
  private showWaiting(side: 'atk' | 'def', line: (typeof LINES)[number], groups: GroupLineData): void {
    const { num: count, icon: ownLeader } = groups;
    const waiting = this.above.getChild(`com_${side}_${(line + 1) as 1 | 2 | 3}`);
    waiting.visible = count > 0 || !!ownLeader;
    this.showCount(waiting.getChild('txt_num'), groups);
    waiting.setPage('c_own', !!ownLeader);
    waiting.getChild('loader_content').url = ownLeader ? ResConfig.getHeroHeadUrl(ownLeader) : '';
  }

  /** Shows a number of groups. If a skill has added groups, counts up to the new number. */
  private showCount(count: { text: string }, groups: GroupLineData): void {
    Tween.clearAll(groups);
    count.text = String(groups.num);
    if (!groups.aniplay) return;
    groups.aniplay = false;
    Tween.to(groups, { oldnum: groups.num }, COUNT_UP_MS).onUpdate = () =>
      (count.text = String(Math.round(groups.oldnum)));
  }

  /** Called when the server has accepted a group that the player has sent. */
  dipatchResp(_side: number): void {
    // The view follows the new group, even if the player has dragged it before.
    this.wasDragged = false;
    this.numRefresh(this.war);
    this.btnStateRefresh();
    this.weekGuide();
  }

  /** Called when a group of the player has left this war. */
  retreatResp(): void {
    // In a crusade, he remains an attacker even without groups.
    if (this.isCrusade) this.war.myType = crusadeSide(this.cityData);
    this.dipatchResp(this.war.myType);
  }

  /**
   * Called just before a group gets its new data, so the scene is redrawn later. A group that leaves this war is
   * removed from the waiting groups here, because other windows can withdraw it too.
   */
  private groupChanges(
    { nBattleUID }: PlayerGroupsItemData,
    { battleUid }: Messages['ProtoGroups.PlayerGroups'],
  ): void {
    const leavesItsWar = nBattleUID !== battleUid;
    if (leavesItsWar) this.war.removeWaitLine(0, 0, nBattleUID);
    timer.callLater(this, this.groupsRefresh);
  }

  private groupsRefresh(): void {
    this.numRefresh(this.war);
    this.btnStateRefresh();
  }

  btnStateRefresh(): void {
    this.buttons.refresh(this.war, this.cityData);
    this.showSides();
  }

  /** The player's side is blue, the other one red. They change their colours when he joins or leaves the defenders. */
  private showSides(): void {
    const { ui, war, cityData } = this;
    const areDefendersBlue = isForDefenders(war.myType, cityData);
    for (const part of [ui.getChild('com_head'), ui.getChild('btn_l'), ui.getChild('btn_r')])
      part.setPage('c_turned', areDefendersBlue);
    this.com_battleField.showSides(areDefendersBlue);
  }

  private get isCrusade(): boolean {
    return isCrusade(this.war);
  }

  /** Outside the tutorial, highlights the side on which the player is needed. */
  private weekGuide(): void {
    if (!SysGameConfig.GUIDE_ONGOING) this.buttons.highlightNeededSide(this.war);
  }

  // Sending groups into the war

  /** Lets the player send groups to a side, or shows him why he cannot. */
  onClickDeploy(side: Side): void {
    const isTutorial = this.war.guideState === TutorialWar.WAITING;
    if (isTutorial) {
      // Defenders get no warnings, which would disturb the tutorial. The group attacks nevertheless, see `CityWarSim`.
      this.reqOpenDispatchPanel(Side.DEFENCE);
      guideDone();
    } else if (this.canJoin(side)) this.reqOpenDispatchPanel(side);
  }

  /** Whether the player can send groups to a side. If not, tells him why, as do the functions that this one calls. */
  private canJoin(side: Side): boolean {
    const { war, cityData } = this;
    const isPossibleNow = this.isCrusade ? canJoinCrusade(this.cityId, cityData, side, war.myType) : isWarTime();
    if (!isPossibleNow) return false;
    const npcAttack = CityWarLogic.geNpcAtkState(war, TimeUtil.curStimeStamp);
    if (this.isForbidden(side, npcAttack) || this.adviserObjects(side, npcAttack)) return false;
    // A defender who wants to attack was refused above, so this can only be an attacker.
    const isOnOtherSide = !!war.myType && war.myType !== side;
    if (isOnOtherSide) prompt(ATTACKS_ALREADY_TEXT);
    return !isOnOtherSide;
  }

  /** Whether a rule forbids the player to join a side. If so, a prompt tells him the reason. */
  private isForbidden(side: Side, npcAttack: NpcAttack): boolean {
    const refusal = this.refusalOf(side, npcAttack);
    if (refusal) {
      prompt(refusal);
      return true;
    }
    const isDefenceAgainstNpcs = side === Side.DEFENCE && npcAttack >= NpcAttack.SOON;
    return isDefenceAgainstNpcs && this.isDefendedByOwnerOnly();
  }

  /** Id of the text that explains why the player cannot join a side; null if he can. */
  private refusalOf(side: Side, npcAttack: NpcAttack): TextId | null {
    const { war, cityData } = this;
    const attackersRefusal = side === Side.ATTACK ? attackRefusal(war, cityData, npcAttack) : null;
    if (attackersRefusal) return attackersRefusal;
    const hasJoined = !!war.myType;
    // `canJoin` has already checked the rules of crusades.
    if (hasJoined || this.isCrusade) return null;
    return sideRefusal(side, cityData);
  }

  /** During a season, only the city's own legion defends it against an NPC army. A prompt tells other players so. */
  private isDefendedByOwnerOnly(): boolean {
    const otherOwner = this.otherOwner();
    const isSeason = !!ManageBasis.CrossServerLogic?.isCrossService();
    if (!otherOwner || !isSeason) return false;
    prompt(OTHERS_CITY_TEXT, otherOwner.strName);
    return true;
  }

  /** The legion that holds the city, if it is a legion of other players. */
  private otherOwner() {
    const { cityData } = this;
    if (!cityData?.isPlayerCity() || cityData.isMyLegion()) return undefined;
    return LegionData.getLegionSimpleInfo(cityData.m_nLegionID);
  }

  /**
   * If the player was sent here to join one side and chooses the other, an adviser (a hero in a dialogue window)
   * objects once. Returns whether he has objected.
   */
  private adviserObjects(side: Side, npcAttack: NpcAttack): boolean {
    const suggestedSide = this.citybt;
    if (suggestedSide === NO_SUGGESTION) return false;
    // The suggestion counts only for the player's first choice.
    this.citybt = NO_SUGGESTION;
    const objection = this.objectionTo(side, suggestedSide, npcAttack);
    if (!objection) return false;
    openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
      heroid: ADVISER_HERO,
      talk: TemplateReader.getLanguageById(objection),
      isNeedClosk: true,
    });
    return true;
  }

  /** Id of the text with which the adviser objects to the side that the player has chosen; 0 if he does not object. */
  private objectionTo(side: Side, suggestedSide: number, npcAttack: NpcAttack): TextId {
    if (suggestedSide === Side.ATTACK && side === Side.DEFENCE)
      return this.buttons.isUsable(Side.DEFENCE) ? SAYS_ATTACK_TEXT : 0;
    if (suggestedSide === Side.DEFENCE && side === Side.ATTACK)
      return this.buttons.isUsable(Side.ATTACK) ? SAYS_DEFEND_TEXT : 0;
    const isInDanger = isAtWar(this.cityData) || npcAttack >= NpcAttack.SOON;
    return side === Side.DEFENCE && !isInDanger ? SAYS_ATTACK_TEXT : 0;
  }

  /** Lets the player choose a group for a side. Attackers may have to confirm a warning first. */
  private reqOpenDispatchPanel(side: Side): void {
    this.dispatchType = side;
    const { cityId, cityData, war } = this;
    const warning = side === Side.ATTACK ? attackWarning(cityId, cityData, war) : null;
    const okHandler = Callback.of(null, () => this.getAvailableHeroInfo());
    if (warning)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.HIDEABLE_QUESTION, ...warning, okHandler });
    else this.getAvailableHeroInfo();
  }

  /** Opens the window in which the player chooses a group to send to `dispatchType`, or a fallen group to revive. */
  getAvailableHeroInfo(revive = false): void {
    this.choosesFallen = revive;
    openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
      nType: HeroState.CITY_WAR,
      nFormationID: BattleType.COMBAT_TYPE_GCZ,
      strTypeParam: `${this.cityId},${this.dispatchType}`,
      isLocationRebirth: revive,
    });
  }

  /**
   * Opens the window in which the player chooses single heroes, for servers that take heroes instead of a group.
   * `revivedHeroStr`: how often each hero was revived, "uid_times,…".
   */
  openDispatchPanel({ revivedHeroStr }: Reply<'ProtoCityWar_CityWarGetHeroStateReq'>): void {
    const revivals = new Map(
      splitList(revivedHeroStr).map((entry) => entry.split('_').map(Number) as [number, number]),
    );
    const aryHero = heroCandidates();
    for (const hero of aryHero) hero.nRebirthValue = revivals.get(hero.heroData.uid) || 0;
    const send = (uidsByPosition: number[]) => {
      const isTaken = (uid: number) => uid > 0;
      CityWarLogic.dispatchGroup(this.dispatchType, uidsByPosition.filter(isTaken).join(','));
    };
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nCityID: this.cityId,
      nFormationID: BattleType.COMBAT_TYPE_GCZ,
      isOnlyTeamRebirth: this.choosesFallen,
      aryHero,
      hCallback: Callback.of(null, send, [], CAN_BE_REPEATED),
    });
  }

  /**
   * The player taps the button that brings his groups back: before the battle it withdraws the waiting ones, during the
   * battle it revives the fallen ones.
   */
  onClickRetreatAll(side: OneSide): void {
    if (this.buttons.revives(side)) {
      this.dispatchType = side;
      const revive = true;
      this.getAvailableHeroInfo(revive);
    } else if (isAtWar(this.cityData)) prompt(NO_RETREAT_TEXT);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(side === Side.ATTACK ? ASK_ATTACKERS_TEXT : ASK_DEFENDERS_TEXT),
        okHandler: Callback.of(this, this.retreatCommit, [side]),
      });
  }

  private retreatCommit(side: Side): void {
    const lines = side === Side.ATTACK ? this.war.atkLines : this.war.defLines;
    const ownGroups = lines.flatMap(({ myGroup }) => myGroup);
    for (const [uid] of ownGroups) CityWarLogic.retreatSingleGroup(Number(uid));
  }

  // Windows about groups, and effects of skills

  /** Opens the window that describes a group. If the group is fighting, the window also describes its opponent. */
  private showGroup(group: CityWarGroupData): void {
    const opponent = this.opponentOf(group);
    if (!opponent) {
      openPanel(PanelManageIdx.CITY_WAR_GROUPINFO, { data: { groupInfo1: ComCityWarGroup.textOf(group) } });
      return;
    }
    const [attacker, defender] = group.party === Party.ATTACK ? [group, opponent] : [opponent, group];
    openPanel(PanelManageIdx.CITY_WAR_BATTLE, {
      data: { groupInfo1: ComCityWarGroup.textOf(attacker), groupInfo2: ComCityWarGroup.textOf(defender) },
    });
  }

  /** The group against which a group is fighting: an enemy that fights too, on the same grid or the next one. */
  private opponentOf({ state: isFighting, atLine, atGrid, party }: CityWarGroupData): CityWarGroupData | undefined {
    if (!isFighting) return undefined;
    return this.war.groupDataArr.find(
      (other) =>
        other.state && other.atLine === atLine && other.party !== party && Math.abs(other.atGrid - atGrid) <= 1,
    );
  }

  legionUse(user: number, buff: number, legion: number, record: Record<string, string>): void {
    this.skills.legionUse(user, buff, legion, record);
  }

  skillEffPlay(kind: number, legion: number, values: Record<string, number>): void {
    this.skills.skillEffPlay(kind, legion, values);
  }

  // The tutorial's simulated war

  showJump(): void {
    this.showSkipButton(true);
  }

  private showSkipButton(isVisible: boolean): void {
    for (const name of ['Btn_Jump', 'mask_jump'] as const) this.ui.getChild(name).visible = isVisible;
  }

  /** Lets groups strike at each other without a result. */
  simShowPlay(...units: CityWarDisUnit[]): void {
    for (const unit of units) unit.strike();
  }

  // Calling the legion, automatic dispatch, rewards, and chat

  /** Calls the members of the legion to this war by a message in the legion's chat. */
  private onClickAssembly(side: Side): void {
    ChatLogic.sendChatLinkInfo({
      chatLinkID: side === Side.ATTACK ? ChatLink.CALL_TO_ATTACK : ChatLink.CALL_TO_DEFENCE,
      strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
      linkValue: String(this.cityId),
    });
  }

  /** Opens the window that sends groups to this city automatically. */
  autoSet(): void {
    if (!PlayerGroupsData.isAutoCWOpen()) {
      // The mission shows the player how to unlock the automatic city war.
      if (FunctionMissionData.inst.mapMission.has(AUTO_WAR_MISSION))
        openPanel(PanelManageIdx.FUNCTION_MISSION_DETAIL, { funId: AUTO_WAR_MISSION });
      else FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.TROOPS_AUTO_CW);
      return;
    }
    // The player must claim the collected rewards first.
    if (PlayerGroupsData.AutoCWRewardMax) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
        okHandler: Callback.of(null, () =>
          openPanel(PanelManageIdx.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_CITY_WARS }),
        ),
      });
      return;
    }
    // Stored for each player: when he has last opened this window.
    ComFunConfig.SaveLocalUserData(GameDataConfig.GAME_STORAGE_CITYWAR_AUTO_TIPS, CharData.time);
    openPanel(PanelManageIdx.FORCE_AUTO_CITY, {
      groupsArr: PlayerGroupsData.inst.cityWarGroups,
      optionalCityId: this.cityId,
    });
  }

  /** Opens the legion's window about crusades, in which this one can be given up. */
  private giveUp(): void {
    openPanel(PanelManageIdx.LEGION_TF, { tab: this.cityId });
  }

  /** Shows a chest if there is a reward for the defence against an NPC army, or for a crusade of the player's legion. */
  private refreshBoxDis(): void {
    const isTutorialWar = !!this.war.guideState;
    // The tutorial's simulated war has its own reward.
    if (!isTutorialWar) this.updateNpcReward();
    const hasNpcReward = !!this.war.atkReward;
    this.ui.getChild('com_box').visible = hasNpcReward || this.canClaimCrusade;
  }

  /** Finds the reward for defending the city against the NPC army that attacks it. */
  private updateNpcReward(): void {
    const { war, cityData } = this;
    const npcArmy = cityData && TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, cityData.m_nAtkNpcId);
    war.atkNpcId = npcArmy?.id ?? 0;
    war.atkReward = npcArmy?.reward ?? '';
  }

  /** Whether the player can claim his reward for a city that his legion has freed in a crusade. */
  private get canClaimCrusade(): boolean {
    return this.isCrusade && LegionData.getTfAwardState(this.cityData) === CrusadeReward.CLAIMABLE;
  }

  /** Claims the reward of a crusade, or shows the reward for defending the city against an NPC army. */
  private openBox(): void {
    const { cityId, war } = this;
    const isLegionsFirstTime = !LegionData.inst.m_mapTFFirstCityID[cityId];
    if (this.canClaimCrusade) CityLogic.sendGetCityResetAward(cityId, isLegionsFirstTime);
    else openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward: war.atkReward, BoxCom: this.ui.getChild('com_box') });
  }

  /** Animates the claimed rewards, which fly to the button where the player finds them. */
  boxFlayAni(rewards: string): void {
    const middle = { x: stage.width / 2, y: stage.height / 2 };
    flyRewardsFrom(middle, splitList(rewards), MS_BETWEEN_FLIGHTS);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.ui.getChild('btn_information'));
  }

  private openChat(): void {
    this.flag_chat = false;
    this.showChatDot();
    openPanel(PanelManageIdx.CHAT_WND);
  }

  private chatUpdate(news?: { type?: number; refreshList?: boolean }): void {
    const isLegionChat = news?.type === ChatTypeInterface.CHAT_TYPE_LEGION;
    if (isLegionChat) this.noteCalls();
    // `refreshList` is set for the player's own messages, which need no red dot.
    if (isLegionChat && !news.refreshList) this.flag_chat = true;
    this.showChatDot();
  }

  /**
   * Finds the last call to this war in the legion's chat, because the next call is possible only after a pause.
   * Messages from before `enteredAt` may belong to the previous war for this city.
   */
  private noteCalls(): void {
    const { war, cityId, enteredAt } = this;
    const messages = ChatLogic.data.getTypeData(ChatTypeInterface.CHAT_TYPE_LEGION);
    for (const { nLinkID: link, strLinkValue: calledTo, nChatTimestamp: time } of messages) {
      const isCallToThisWar = CALLS_TO_WAR.includes(link) && calledTo === String(cityId) && time >= enteredAt;
      if (isCallToThisWar) war.lastMassTime = Math.max(war.lastMassTime, time);
    }
    this.buttons.refreshAssembly(war);
  }

  private showChatDot(): void {
    this.ui.getChild('btn_chat').showRedPoint(this.flag_chat || ChatLogic.isShowRedDot());
  }

  // Ranking of an NPC attack

  private get isNpcBattle(): boolean {
    const { cityData: city } = this;
    // `m_nAtkRemain` is 0 once the NPC army has arrived.
    return city?.m_nState === CityState.FOUGHT_FOR && city.m_nWarType === WarType.NPC && !city.m_nAtkRemain;
  }

  /** Offers the ranking during the battle against an NPC army. A new battle begins with an empty ranking. */
  private cityUpData(isNewBattle = false): void {
    const { ui, isNpcBattle } = this;
    if (isNewBattle) this.cityRanCom.beginAtk();
    if (isNewBattle || !isNpcBattle) this.showRanking(false);
    ui.getChild('btn_rank').visible = isNpcBattle;
  }

  private get isRankingOpen(): boolean {
    return this.ui.getController('c_rank').selectedIndex > 0;
  }

  private showRanking(isOpen: boolean): void {
    this.ui.setPage('c_rank', isOpen);
  }

  private toggleRank(): void {
    this.showRanking(!this.isRankingOpen);
    this.ui.getChild('com_rank').getChild('lst_rank').scrollToView(0);
    CityWarLogic.cityWarAtkNpcRankReq();
  }

  private rankFresh(): void {
    if (CityWarLogic.cityWarRank) this.cityRanCom.refresh(CityWarLogic.cityWarRank);
  }

  // Countdown and changes of the city's state

  /** Updates everything that changes with time or with the city's state. Called every second. */
  countDownLoop(): void {
    const { war } = this;
    const now = TimeUtil.curStimeStamp;
    if (this.isRankingOpen) CityWarLogic.cityWarAtkNpcRankReq();
    this.followCityState();
    this.buttons.refreshAssembly(war);
    this.skills.scrollUsed();
    if (this.isNpcArmyComing) this.followNpcArmy(now);
    this.showClock(now);
  }

  /** Shows who attacks, and the time until the battle begins or ends. */
  private showClock(now: number): void {
    const { war, cityData } = this;
    const isFighting = isAtWar(cityData);
    const phase = this.isCrusade && cityData ? crusadePhase(cityData, now) : warPhase(war, isFighting);
    // In a crusade, the attackers are the legion that has planned it.
    const attackersName = (phase.legion ?? war.atkName) || TemplateReader.getLanguageById(ATTACKERS_TEXT);
    this.showAttackersName(attackersName, isFighting);
    const goal = war.end ? NO_GOAL : phase.goal;
    this.clock.show({ goal, text: phase.text, name: attackersName, isFighting }, this.sideOfClock, now);
  }

  private get isNpcArmyComing(): boolean {
    return !isAtWar(this.cityData) && this.war.warType === WarType.NPC;
  }

  /** The side to which the player sends groups by a tap on the clock: before an NPC attack, the defenders. */
  private get sideOfClock(): Side {
    return this.isNpcArmyComing ? Side.DEFENCE : this.sideToReinforce();
  }

  /** Names the attacking legion, but only in battles for cities on which it must declare war first. */
  private showAttackersName(name: string, isFighting: boolean): void {
    const needsDeclaration = (this.cityData?.m_temCity?.cityType ?? 0) >= DECLARED_FROM;
    const isNamed = isFighting && needsDeclaration;
    this.ui.getChild('com_head').getChild('txt_name_l').text = isNamed
      ? name
      : TemplateReader.getLanguageById(ATTACKERS_TEXT);
  }

  /** Called every second until an NPC army attacks the city. `now`: server time in seconds. */
  private followNpcArmy(now: number): void {
    const { war } = this;
    const isNear = CityWarLogic.geNpcAtkState(war, now) >= NpcAttack.SOON;
    if (isNear && !war.end) this.showWaitingArmy();
    // The time until the attack decides which sides the player can join.
    this.btnStateRefresh();
  }

  /** Shows beside each battle line how many groups of the NPC army wait there. */
  private showWaitingArmy(): void {
    this.war.lineUpAttackers();
    this.numRefresh(this.war);
  }

  /** Attackers can send further groups by a tap on the clock. */
  private sideToReinforce(): Side {
    const canSendMore = this.war.myType === Side.ATTACK && this.buttons.isUsable(Side.ATTACK);
    return canSendMore ? Side.ATTACK : Side.NONE;
  }

  /** Redraws what depends on the city's state, if the state has changed: the war may have begun, paused or ended. */
  private followCityState(): void {
    const { cityDataState: stateBefore } = this;
    const state = this.cityData?.m_nState ?? CityState.PEACE;
    if (state === stateBefore) return;
    this.hideWindowsAfterWar(stateBefore);
    const hasTruceBegun = stateBefore === CityState.FOUGHT_FOR && state === CityState.DECLARED;
    if (hasTruceBegun) this.reloadAfterTruce();
    this.cityDataState = state;
    this.cityUpData(this.isNpcBattle);
    // Groups of the automatic city war wait here only while no battle runs.
    this.guajiRefresh();
  }

  /** A truce has interrupted the battle and sent all groups back to their starting places. */
  private reloadAfterTruce(): void {
    const isTutorialWar = !!this.war.guideState;
    if (!isTutorialWar) CityWarLogic.reloadWar(this.cityId, this.citybt);
  }
}
