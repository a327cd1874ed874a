import { Container } from 'pixi.js';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { CharData } from '../../player/CharData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneMusicType } from '../../core/SceneMusicType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, DECLARED_FROM, Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { CityWarBattleField } from './CityWarBattleField';
import { CityWarButtons } from './CityWarButtons';
import { CityWarClock } from './CityWarClock';
import { battlefieldPicture, type CityWarData, picturesOfSides, TutorialWar } from './CityWarData';
import { CityRankCom } from './CityRankCom';
import type { CityWarDisUnit } from './CityWarDisUnit';
import type { CityWarGroupData } from './CityWarGroupData';
import type { CityWarSim } from './CityWarSim';
import { CityWarSkillsView } from './CityWarSkillsView';
import { CityWarUILogic, autoGroupsIn } from './CityWarUILogic';
import { ComCityWarGroup } from './ComCityWarGroup';
import { crusadePhase, crusadeSide, isCrusade, sideIn } from './crusadeWar';
import { isAtWar, isForDefenders } from './joining';
import { type CityWarDialogData, ArmyListKind } from './warRecords';
import { Party } from './lineRules';
import { CityWarHead } from './CityWarHead';
import { CityWarOrders, NO_SUGGESTION } from './CityWarOrders';
import { CityWarRewards } from './CityWarRewards';
import { CityWarScroll, FIELD_WIDTH } from './CityWarScroll';
import { autoSet } from './openAutoWar';
import { lastCallTo, onClickAssembly } from './callToWar';

/** Interval at which groups that have reached their grid get the next one. */
const MS_BETWEEN_GOALS = 100;
const BATTLE_SOUND = 128;
/** Number of other players' groups of the automatic city war that are shown at the city. */
const MOST_IDLE_SHOWN = 30;
const HELP_TEXT = 9900275;
const ATTACKERS_TEXT = 501013;
const WAR_BEGINS_TEXT: TextId = 503002;
const BATTLE_ENDS_TEXT: TextId = 503003;
/** Value of `goal` for which the clock is hidden. */
const NO_GOAL = 0;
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

/**
 * Scene of the war for a city. Troop groups of players and NPC groups fight on three battle lines, the attackers from the
 * left and the defenders from the right. Further groups wait beside the lines.
 *
 * `onDisplay` opens the scene, and `refreshAll` draws a war that has just been loaded. From
 * then on, `CityWarLogic` calls the scene for each message of the server about the war, `frameLoop` moves the groups, and
 * `countDownLoop` follows the time and the state of the city.
 *
 * Parts of the scene have their own classes: the battlefield, its scrolling, the texts about both sides, the buttons, the
 * clock, the rewards, the used skills and the ranking. `CityWarOrders` sends groups into the war and brings them back.
 */
export class CityWarDialog extends QF_Dialog<'CityWar/CityWarScene'> {
  static inst: CityWarDialog | null = null;

  cityId = 0;
  cityData: CityCellData | null = null;
  /**
   * Side that was suggested to the player: 1 attack, 2 defence, -1 none. If his first tap chooses the other side, an
   * adviser may object.
   */
  citybt = -1;
  /** Whether the view follows the player's group all the time, as in the battle of the tutorial. */
  followCamera = false;
  /** Milliseconds for which the groups have moved since the war was loaded. */
  loopMilsec = 0;
  override fit_mode = 'height' as const;

  private readonly field = this.view.getChild('com_field');
  private readonly above = this.field.getChild('com_field_up');
  private readonly ui = this.view.getChild('com_ui');
  private readonly effectLayer = new Container();
  private readonly cityRanCom = CityRankCom.create(this.ui.getChild('com_rank'));
  private readonly buttons = new CityWarButtons(this.ui);
  private readonly clock = new CityWarClock(this.ui.getChild('com_time'), (side) => this.orders.onClickDeploy(side));
  private readonly rewards = new CityWarRewards(this, this.ui);
  readonly head = new CityWarHead(this.ui, this.above);
  readonly orders = new CityWarOrders(this, this.buttons);
  private readonly cityWarUI = new CityWarUILogic(this, this.ui);
  /** Simulated war of the tutorial, while it is shown. */
  sim: CityWarSim | null = null;
  /** Server time in seconds at which the war was entered. */
  private enteredAt = 0;
  /** State of the city for which the scene was last redrawn. */
  private cityDataState = 0;
  /** Whether the legion's chat has messages that the player has not seen. */
  private flag_chat = false;
  /** Whether groups of the automatic city war are walking about at the city. */
  private guajiSwitch = false;
  readonly com_battleField = new CityWarBattleField(
    this.field.getChild('com_layer_shadown'),
    this.above.getChild('com_layer_hp'),
    this.above.getChild('com_pop'),
  );
  private readonly scroll = new CityWarScroll(this.view, this.field, this.com_battleField.groupDisUnits);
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
    const { ui, above, field, orders } = this;

    ui.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    ui.getChild('btn_information').onClick(this, this.onClickHelp);
    ui.getChild('btn_l').onClick(orders, orders.onClickDeploy, [Side.ATTACK]);
    ui.getChild('btn_r').onClick(orders, orders.onClickDeploy, [Side.DEFENCE]);
    ui.getChild('btn_withdrawl').onClick(orders, orders.onClickRetreatAll, [Side.ATTACK]);
    ui.getChild('btn_withdrawr').onClick(orders, orders.onClickRetreatAll, [Side.DEFENCE]);
    ui.getChild('btn_info').onClick(this, () => CityWarLogic.getCityArmyListReq(this.cityId, this));
    ui.getChild('btn_chat').onClick(this, this.openChat);
    ui.getChild('btn_recommendHero').onClick(this, this.onClickRecommend);
    ui.getChild('btn_assemblyL').onClick(this, () => onClickAssembly(this.cityId, Side.ATTACK));
    ui.getChild('btn_assemblyR').onClick(this, () => onClickAssembly(this.cityId, Side.DEFENCE));
    ui.getChild('btn_cityskill').onClick(this, () => openPanel(PanelManageIdx.CITY_WAR_SKILL));
    ui.getChild('btn_h').onClick(this, () => autoSet(this.cityId));
    ui.getChild('btn_giveup').onClick(this, this.giveUp);
    ui.getChild('btn_rank').onSwitch(this, this.toggleRank);
    ui.getChild('Btn_Jump').onClick(this, () => this.sim?.jump());

    // The groups on the battlefield stand on the three lines of the scene.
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
    if (SysGameConfig.GUIDE_ONGOING) {
      // The tutorial waits for this scene. Its warning, a flashing screen, is no longer needed.
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.CITY_WAR_DLG]);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
    }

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

    this.showChatDot();
    const isTutorialWar = !!war.guideState;
    if (!isTutorialWar) CityWarLogic.cityWarAtkNpcRankReq();
    return true;
  }

  override resize(): void {
    super.resize();
    // The base constructor calls `resize` before `scroll` is set.
    if (this.scroll) this.scroll.resize();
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
    this.scroll.stop();
    this.com_battleField.clean();
  }

  /** Draws a war that has just been loaded, and starts its countdown and the movement of its groups. */
  refreshAll(war: CityWarData): void {
    this.clean();
    this.setWar(war);

    this.showSkipButton(false);
    this.showCity();
    this.head.numRefresh(war);
    this.btnStateRefresh();
    // Places the groups.
    this.com_battleField.init();

    // Counts the milliseconds until the groups get their next goals.
    this.loopMilsec = 0;
    timer.frameLoop(1, this, this.frameLoop);
    timer.loop(1000, this, this.countDownLoop);
    // Offers the ranking if the battle is against an NPC army.
    this.cityUpData();
    this.skills.update();
    this.countDownLoop();

    // Show the player where he is needed: the part of the battlefield, and the side.
    this.scroll.begin(this.cityData);
    this.weekGuide();
    // In the tutorial's war, the groups strike at each other before the battle begins.
    const areGroupsFighting = war.guideState === TutorialWar.WAITING || isAtWar(this.cityData);
    if (areGroupsFighting) QF_SoundManager.playOtherSound(BATTLE_SOUND);
    // Shows the groups of the automatic city war that wait at the city.
    this.guajiRefresh();
  }

  /** Makes `war` the war of this scene. The same war may have been loaded again: then its windows stay open. */
  private setWar(war: CityWarData): void {
    const isOtherCity = this.cityId !== war.cityId;
    if (isOtherCity) {
      this.hideWindows();
      this.citybt = CityWarLogic.CityBt;
      // The ranking of the other city must not stay, so don't wait until the next request is due.
      const isForced = true;
      if (!war.guideState) CityWarLogic.cityWarAtkNpcRankReq(isForced);
    }
    this.cityId = war.cityId;
    this.cityData = CityData.inst.getCityInfo(war.cityId);
    this.field.getChild('img_bg').url = battlefieldPicture(war);
    this.hideWindowsAfterWar(this.cityDataState);

    // The scene notices later changes of the city by these values.
    this.enteredAt = Math.floor(CharData.time);
    this.cityDataState = this.cityData?.m_nState ?? CityState.PEACE;
    this.head.setCity(war, this.cityData);
    // In a crusade, all members of the attacking legion are attackers, even without groups here.
    if (this.isCrusade) war.myType = crusadeSide(this.cityData);
  }

  /** Shows the city's level and owner, and the rewards for which players fight here. */
  private showCity(): void {
    this.head.showCity(this.war, this.cityData);
    this.rewards.refresh();
  }

  /**
   * Updates the scene after a change of its city. `cityId`: 0 if several cities have changed. `rewards`: rewards that
   * the player has just claimed for the city.
   */
  private cityUpdate(cityId: number, rewards = ''): void {
    if (cityId && cityId !== this.cityId) return;
    if (rewards) this.rewards.boxFlayAni(rewards);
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
      this.scroll.showWithCity(ownGroup?.x ?? FIELD_WIDTH);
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

  /**
   * Shows the groups of the automatic city war that wait at the city: in a panel, and walking about on the battlefield
   * while no battle runs.
   */
  guajiRefresh(): void {
    const { cityData: city } = this;
    this.cityWarUI.init(city);
    this.cityWarUI.refreshGuaji();
    if (!city || isAtWar(city)) {
      const removeGroups = () => this.com_battleField.guajiEnd();
      // If the battle has just begun, the scene is dark for a moment while the groups disappear.
      if (this.guajiSwitch) this.cityWarUI.guajiSwitchShow(removeGroups);
      else removeGroups();
      this.guajiSwitch = false;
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

  // Changes of the player's groups, and buttons

  /** Called when the server has accepted a group that the player has sent. */
  dipatchResp(_side: number): void {
    // The view follows the new group, even if the player has dragged it before.
    this.scroll.followOwnGroups();
    this.head.numRefresh(this.war);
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
    this.head.numRefresh(this.war);
    this.btnStateRefresh();
  }

  btnStateRefresh(): void {
    const { ui, war, cityData } = this;
    this.buttons.refresh(war, cityData);
    // The player's side is blue, the other one red. They change their colours when he joins or leaves the defenders.
    const areDefendersBlue = isForDefenders(war.myType, cityData);
    ui.getChild('com_head').setPage('c_turned', areDefendersBlue);
    const { camp, city } = picturesOfSides(war, areDefendersBlue);
    this.field.getChild('lod_camp').url = camp;
    this.field.getChild('lod_city').url = city;
    // The city burns while the battle runs, and in the war of the tutorial. In peace there is no camp before it.
    const isTutorialWar = !!war.guideState;
    const isBattleRunning = isAtWar(cityData) || isTutorialWar;
    this.field.getChild('com_fires').visible = isBattleRunning;
    this.field.getChild('lod_traces').visible = isBattleRunning;
    this.field.getChild('lod_camp').visible = isTutorialWar || cityData?.m_nState !== CityState.PEACE;
    this.com_battleField.showSides(areDefendersBlue);
  }

  private get isCrusade(): boolean {
    return isCrusade(this.war);
  }

  /** Outside the tutorial, highlights the side on which the player is needed. */
  private weekGuide(): void {
    if (!SysGameConfig.GUIDE_ONGOING) this.buttons.highlightNeededSide(this.war);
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

  /** Lets the view start in the middle of the battlefield. */
  moveToMid(): void {
    this.scroll.showWithCity(FIELD_WIDTH / 2);
  }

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

  // Other buttons, and chat

  /** Opens the legion's window about crusades, in which this one can be given up. */
  private giveUp(): void {
    openPanel(PanelManageIdx.LEGION_TF, { tab: this.cityId });
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.ui.getChild('btn_information'));
  }

  private openChat(): void {
    this.flag_chat = false;
    this.showChatDot();
    openPanel(PanelManageIdx.CHAT_WND);
  }

  /** Called when chat messages arrive: a red dot shows new messages of the legion, which may call it to this war. */
  private chatUpdate(news?: { type?: number; refreshList?: boolean }): void {
    const isLegionChat = news?.type === ChatTypeInterface.CHAT_TYPE_LEGION;
    if (isLegionChat) {
      // After a call, the next one is possible only after a pause.
      const { war } = this;
      war.lastMassTime = Math.max(war.lastMassTime, lastCallTo(this.cityId, this.enteredAt));
      this.buttons.refreshAssembly(war);
    }
    // `refreshList` is set for the player's own messages, which need no red dot.
    if (isLegionChat && !news.refreshList) this.flag_chat = true;
    this.showChatDot();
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
    this.skills.eachSecond();

    const isNpcArmyComing = !isAtWar(this.cityData) && war.warType === WarType.NPC;
    if (isNpcArmyComing) {
      const isNear = CityWarLogic.geNpcAtkState(war, now) >= NpcAttack.SOON;
      if (isNear && !war.end) {
        // Shows beside each battle line how many groups of the NPC army wait there.
        war.lineUpAttackers();
        this.head.numRefresh(war);
      }
      // The time until the attack decides which sides the player can join.
      this.btnStateRefresh();
    }
    this.showClock(now, isNpcArmyComing);
  }

  /** Redraws what depends on the city's state, if the state has changed: the war may have begun, paused or ended. */
  private followCityState(): void {
    const { cityDataState: stateBefore } = this;
    const state = this.cityData?.m_nState ?? CityState.PEACE;
    if (state === stateBefore) return;
    this.hideWindowsAfterWar(stateBefore);
    // A truce interrupts the battle and sends all groups back to their starting places.
    const hasTruceBegun = stateBefore === CityState.FOUGHT_FOR && state === CityState.DECLARED;
    const isTutorialWar = !!this.war.guideState;
    if (hasTruceBegun && !isTutorialWar) CityWarLogic.reloadWar(this.cityId, this.citybt);
    this.cityDataState = state;
    // Offers the ranking if a battle against an NPC army has begun.
    this.cityUpData(this.isNpcBattle);
    // Groups of the automatic city war wait here only while no battle runs.
    this.guajiRefresh();
  }

  /** Shows who attacks, and the time until the battle begins or ends. */
  private showClock(now: number, isNpcArmyComing: boolean): void {
    const { war, cityData } = this;
    const isFighting = isAtWar(cityData);
    const phase = this.isCrusade && cityData ? crusadePhase(cityData, now) : warPhase(war, isFighting);
    // In a crusade, the attackers are the legion that has planned it.
    const attackersName = (phase.legion ?? war.atkName) || TemplateReader.getLanguageById(ATTACKERS_TEXT);
    // The attacking legion is named only in battles for cities on which it must declare war first.
    const needsDeclaration = (cityData?.m_temCity?.cityType ?? 0) >= DECLARED_FROM;
    this.ui.getChild('com_head').getChild('txt_name_l').text =
      isFighting && needsDeclaration ? attackersName : TemplateReader.getLanguageById(ATTACKERS_TEXT);

    // By a tap on the clock, the player sends groups to this side: before an NPC attack, to the defenders. Attackers can
    // send further groups.
    const canReinforceAttack = war.myType === Side.ATTACK && this.buttons.isUsable(Side.ATTACK);
    const sideWithoutNpcs = canReinforceAttack ? Side.ATTACK : Side.NONE;
    const goal = war.end ? NO_GOAL : phase.goal;
    const shownPhase = { goal, text: phase.text, name: attackersName, isFighting };
    this.clock.show(shownPhase, isNpcArmyComing ? Side.DEFENCE : sideWithoutNpcs, now);
  }
}

/** What the clock counts down to: the end of the battle, or the begin of the next one. `goal`: server time in seconds. */
const warPhase = (
  { batEndTime, timeLeft, warType }: CityWarData,
  isFighting: boolean,
): ReturnType<typeof crusadePhase> =>
  isFighting
    ? { goal: batEndTime, text: BATTLE_ENDS_TEXT }
    : { goal: timeLeft, text: warType === WarType.NPC ? Text.ATTACKS_IN : WAR_BEGINS_TEXT };
