import { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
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
import { rewardTarget } from '../../ui/widgets/flyRewards';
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
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { isWarTime } from '../../legion/territory/cityActions';
import { Proto, type Reply } from '../../proto/Proto';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { MapDrag } from '../../ui/framework/MapDrag';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityLogic } from '../../worldmap/CityLogic';
import { CityState, DECLARED_FROM, NPC_LEGION, Side, WarType } from '../../worldmap/cityRules';
import { AutoState } from '../AutoState';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { CityWarBattleField } from './CityWarBattleField';
import { CityWarButtons, type OneSide } from './CityWarButtons';
import { CityWarClock } from './CityWarClock';
import { type CityWarData, LINES, TutorialWar } from './CityWarData';
import { CityRankCom } from './CityRankCom';
import type { CityWarDisUnit } from './CityWarDisUnit';
import type { CityWarGroupData } from './CityWarGroupData';
import type { CityWarSim } from './CityWarSim';
import { CityWarSkillsView } from './CityWarSkillsView';
import { CityWarUILogic } from './CityWarUILogic';
import { ComCityWarGroup } from './ComCityWarGroup';
import type { GroupLineData } from './GroupLineData';
import { crusadePhase, crusadeSide, isCrusade, isCrusadeRefused, sideIn } from './crusadeWar';
import { attackRefusal, ATTACKS_ALREADY_TEXT, attackWarning, isAtWar, sideRefusal } from './joining';
import type { CityWarDialogData } from './warRecords';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const FIELD_WIDTH = 2350;
const MS_BETWEEN_GOALS = 100;
const BATTLE_SOUND = 128;
const SCROLL_MS = 1000;
const COUNT_UP_MS = 600;
const MOST_IDLE_SHOWN = 30;
const GUARDS_TEXT = 101005;
const HELP_TEXT = 9900275;
const ATTACKERS_TEXT = 501013;
const WAR_BEGINS_TEXT: TextId = 503002;
const BATTLE_ENDS_TEXT: TextId = 503003;
const SAYS_ATTACK_TEXT = 1001025;
const SAYS_DEFEND_TEXT = 1001026;
const ADVISER_HERO = 1019;
const OTHERS_CITY_TEXT = 503063;
const NO_RETREAT_TEXT = 2515;
const ASK_ATTACKERS_TEXT = 106102;
const ASK_DEFENDERS_TEXT = 106103;
const CALL_TO_ATTACK = 104;
const CALL_TO_DEFENCE = 105;
const AUTO_CITY_TAB = 2;
/** Id of the mission that unlocks the automatic city war. */
const AUTO_WAR_MISSION = 1011;
const MS_BETWEEN_FLIGHTS = 50;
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

/** Time and text of the next phase, for the countdown. */
const warPhase = ({ batEndTime, timeLeft, warType, atkName: legion }: CityWarData, fights: boolean) =>
  fights
    ? { goal: batEndTime, text: BATTLE_ENDS_TEXT, legion }
    : { goal: timeLeft, text: warType === WarType.NPC ? Text.ATTACKS_IN : WAR_BEGINS_TEXT, legion };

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

  override onDisplay(record: CityWarDialogData): boolean {
    if (record.isSceneBack) {
      if (record.cityData) CityWarLogic.cityWarEnter(record.cityData.cityId);
      return false;
    }
    if (!record.cityData) return false;
    if (record.isPanelBack) {
      // While the scene was hidden, it has missed changes of the war: load the war again. With `renews`, panels that
      // cover the scene stay in front.
      CityWarLogic.cityWarEnter(record.cityData.cityId, -1, true);
    }
    this.citybt = record.citybt;
    super.onDisplay(record);
    this.refreshAll(record.cityData);
    QF_SoundManager.playerMusic(SceneMusicType.CITYBATTLE);
    if (SysGameConfig.GUIDE_ONGOING) {
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.CITY_WAR_DLG]);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
    }
    // Groups do not move while the page is hidden: reload the war when the page is shown again.
    stage.on('visibility', this, () => {
      if (stage.shown && this.parent && !this.war.guideState)
        CityWarLogic.cityWarEnter(this.cityId, CityWarLogic.CityBt, true);
    });
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.cityUpdate);
    GameEventManager.on(GameEventType.GROUPS_UPDATA, this, this.groupChanges);
    GameEventManager.on(GameEventType.CITY_WAR_ARMY_INFO, this, this.showArmies);
    GameEventManager.on(GameEventType.CHAT_UPDATE, this, this.chatUpdate);
    GameEventManager.on(GameEventType.CHAT_RED_DOT_UPDATE, this, this.showChatDot);
    this.showChatDot();
    GameEventManager.on(GameEventType.CITY_SKILL_UPDATE, this, () => this.skills.update());
    GameEventManager.onMsg(API.ProtoCityWar_CityWarPushCityTechReq, this, () => this.skills.update());
    GameEventManager.onMsg(API.ProtoCityWar_CityWarAtkNpcRankReq, this, this.rankFresh);
    if (!record.cityData.guideState) CityWarLogic.cityWarAtkNpcRankReq();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.hideWindows();
    this.clean();
    this.sim?.stop();
    this.sim = null;
    this.cityWarUI.guajiSwitchFadeOutCom();
    this.followCamera = this.guajiSwitch = false;
    CityWarLogic.PLAY_SPEED = 1;
    QF_SoundManager.playerMusic(ManageBasis.SceneManage.CurrSceneID);
  }

  private hideWindows(): void {
    this.ui.setPage('c_rank', 0);
    for (const id of WAR_WINDOWS) ManageBasis.PanelManage.hidePanel(id);
  }

  /** Closes the windows of a war that has ended while the connection was lost. */
  private leaveEndedWar(): void {
    if (this.cityDataState >= CityState.FOUGHT_FOR && !isAtWar(this.cityData)) this.hideWindows();
  }

  private clean(): void {
    timer.clearAll(this);
    Tween.clearAll(this.field);
    this.dragging.stop();
    this.com_battleField.clean();
  }

  refreshAll(war: CityWarData): void {
    this.clean();
    if (this.cityId !== war.cityId) {
      this.hideWindows();
      this.citybt = CityWarLogic.CityBt;
      if (!war.guideState) CityWarLogic.cityWarAtkNpcRankReq(true);
    }
    this.cityId = war.cityId;
    this.enteredAt = Math.floor(CharData.time);
    this.field.getChild('img_bg').url = ResConfig.getCityWarBG(war.cid || 1);
    this.cityData = CityData.inst.getCityInfo(war.cityId);
    this.leaveEndedWar();
    this.cityDataState = this.cityData?.m_nState ?? 0;
    this.firstHolder = this.cityData?.m_nLegionID ?? 0;
    if (this.isCrusade) war.myType = crusadeSide(this.cityData);
    for (const name of ['Btn_Jump', 'mask_jump'] as const) this.ui.getChild(name).visible = false;
    const { ui } = this;
    const head = ui.getChild('com_head');
    head.getChild('txt_cityname').text = war.cityName;
    this.showCity();
    this.numRefresh(war);
    this.btnStateRefresh();
    this.com_battleField.init();
    this.loopMilsec = 0;
    timer.frameLoop(1, this, this.frameLoop);
    timer.loop(1000, this, this.countDownLoop);
    timer.loop(SCROLL_MS, this, this.tweenScrollTo);
    this.wasDragged = false;
    this.cityUpData();
    this.skills.update();
    this.countDownLoop();
    this.bgPointRefresh();
    this.weekGuide();
    if (war.guideState === TutorialWar.WAITING || isAtWar(this.cityData)) QF_SoundManager.playOtherSound(BATTLE_SOUND);
    this.guajiRefresh();
  }

  private showCity(): void {
    const { ui, cityData, war } = this;
    const head = ui.getChild('com_head');
    const level = head.getChild('text_city_lv');
    level.text = TemplateReader.getLanguageById2(Text.LEVEL_SHORT, cityData?.m_cityLevel ?? 1);
    const name = head.getChild('txt_cityname');
    level.x = name.x + (name.width + Math.min(name.width, name.textWidth)) / 2 + LEVEL_GAP;
    const owner = LegionData.getLegionSimpleInfo(cityData?.m_nLegionID ?? 0);
    ui.setPage('c_flag', owner ? 1 : 0);
    // The city may get a new owner while the scene is open, but `war.defName` is still the name of the first owner.
    const isFirst = (cityData?.m_nLegionID ?? 0) === this.firstHolder;
    const holder = (!war.guideState && owner?.strName) || (isFirst && war.defName);
    head.getChild('txt_name_r').text = holder || TemplateReader.getLanguageById(GUARDS_TEXT);
    this.refreshBoxDis();
    const block = ui.getChild('com_crusaderewards');
    block.visible = this.isCrusade;
    if (block.visible) showCrusadeRewards(block.getChild('lst_rewards2'), block.getChild('lst_rewards1'), this.cityId);
    if (!owner) return;
    LegionLogic.updateLeginFlag(ui.getChild('com_flag'), owner.strFlagInfo, false, owner.nUID);
    ui.getChild('text_legion').text = owner.strIconName;
  }

  /** Updates the scene after a change of its city. `rewards`: rewards that the player has just claimed for the city. */
  private cityUpdate(cityId: number, rewards = ''): void {
    if (cityId && cityId !== this.cityId) return;
    if (rewards) this.boxFlayAni(rewards);
    if (!this.war.end) this.war.myType = sideIn(this.war, this.cityData);
    this.showCity();
    this.btnStateRefresh();
    this.countDownLoop();
  }

  private showArmies(data: Reply<'ProtoCityWar_CityWarArmyListReq'>, cityId: number, asker: object): void {
    if (asker === this && cityId === this.cityId) openPanel(PanelManageIdx.CITY_WAR_INFO, { data, cType: 1 });
  }

  // Position of the view

  override resize(): void {
    super.resize();
    // The base constructor calls `resize` before `field` is set.
    if (!this.field) return;
    const scale = this.view.scaleX;
    const width = stage.width / scale;
    const isWider = Math.floor(FIELD_WIDTH * scale) > stage.width;
    this.minBgX = isWider ? Math.ceil(width - FIELD_WIDTH) : 0;
    this.dragging.region = { x: this.minBgX, y: 0, width: -this.minBgX, height: 0 };
    if (isWider) this.setBgX(this.field.x);
    else this.field.setXY((width - FIELD_WIDTH) / 2 - this.view.x / scale, 0);
  }

  setBgX(x: number): void {
    if (this.minBgX < 0) this.field.setXY(Math.max(this.minBgX, Math.min(x, 0)), 0);
  }

  setToMid(fieldX: number): void {
    this.setBgX(stage.width / this.view.scaleX / 2 - fieldX);
  }

  moveToMid(): void {
    this.setToMid(FIELD_WIDTH / 2);
  }

  /** X positions of the rearmost attacker, of the middle between both fronts, and of the rearmost defender. */
  getGroupX(): [number, number, number] {
    const of = (party: number) =>
      this.war.groupDataArr
        .filter((group) => group.party === party)
        .map(({ atGrid, atLine }) => CityWarLogic.getGridX(atGrid, atLine));
    const attack = of(0);
    const defence = of(1);
    const left = attack.length ? attack : [0];
    const right = defence.length ? defence : [FIELD_WIDTH];
    return [Math.min(...left), (Math.max(...left) + Math.min(...right)) / 2, Math.max(...right)];
  }

  private startDragging(info: PointerInfo): void {
    if (!this.minBgX) return;
    Tween.clearAll(this.field);
    this.dragging.start(info);
  }

  /**
   * Scrolls to the player's groups. If he has no groups here and no other group is in view, scrolls to the nearest
   * group.
   */
  private tweenScrollTo(): void {
    if (this.wasDragged || this.dragging.isMoving || !this.minBgX) return;
    const groups = [...this.com_battleField.groupDisUnits.values()];
    const ownGroups = groups.filter(({ data }) => data?.self);
    const half = stage.width / this.view.scaleX / 2;
    const away = ({ x }: { x: number }) => Math.abs(x + this.field.x - half);
    const [nearest] = groups.sort((a, b) => away(a) - away(b));
    if (!ownGroups.length && (!nearest || away(nearest) < half)) return;
    const first = ownGroups.length ? Math.max(...ownGroups.map(({ x }) => x)) : nearest.x;
    const x = Math.max(this.minBgX, Math.min(half - first, 0));
    Tween.to(this.field, { x }, SCROLL_MS);
  }

  private bgPointRefresh(): void {
    const { war, cityData } = this;
    if ((cityData?.m_nLegionID ?? 0) > NPC_LEGION && cityData!.isMyLegion()) this.setBgX(this.minBgX);
    else if (isAtWar(cityData)) this.setToMid(this.getGroupX()[1]);
    else this.setBgX(war.guideState !== TutorialWar.WAITING && war.defLeft + war.defNpcLeft > 0 ? this.minBgX : 0);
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

  battleShow(seconds: number, ...groups: CityWarGroupData[]): void {
    this.com_battleField.clash((seconds * CityWarLogic.TICK_TIME) / CityWarLogic.PLAY_SPEED, groups);
  }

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
    if (!winner?.hp) this.com_battleField.fall(winUid);
    this.com_battleField.fall(loseUid);
  }

  private frameLoop(): void {
    const { war, com_battleField: field } = this;
    if (war.guideState === TutorialWar.WAITING) return;
    for (let pass = 0; pass < CityWarLogic.PLAY_SPEED; pass++) {
      const before = Math.floor(this.loopMilsec / MS_BETWEEN_GOALS);
      this.loopMilsec += stage.lastFrameMs;
      if (Math.floor(this.loopMilsec / MS_BETWEEN_GOALS) !== before) field.loop();
      for (const unit of field.groupDisUnits.values()) unit.frameLoop();
    }
    if (this.followCamera) {
      const ownGroup = [...field.groupDisUnits.values()].find(({ data }) => data?.self);
      this.setToMid(ownGroup?.x ?? FIELD_WIDTH);
    }
    for (const unit of field.guajiDisUnits.values()) unit.frameLoop();
  }

  /** Shows groups of the automatic city war. They walk about at the city while no battle runs. */
  guajiRefresh(): void {
    const { cityData } = this;
    this.cityWarUI.init(cityData);
    this.cityWarUI.refreshGuaji();
    if (!cityData || isAtWar(cityData)) {
      const end = () => this.com_battleField.guajiEnd();
      if (this.guajiSwitch) this.cityWarUI.guajiSwitchShow(end);
      else end();
      this.guajiSwitch = false;
      return;
    }
    const entries = [...cityData.m_PlayerAutoMap];
    const ownGroups = (cityData.getMyAutoGropsNum() ?? []).flatMap(
      (entry) => PlayerGroupsData.inst.getGroupsByUID(Number(entry.split('|')[0])) ?? [],
    );
    const others = entries.filter(([uid]) => uid !== CharData.playerUid).flatMap(([, list]) => list);
    this.com_battleField.guajiRefresh(ownGroups, others.slice(0, MOST_IDLE_SHOWN));
    this.guajiSwitch = ownGroups.length + others.length > 0;
  }

  // Numbers of groups, and buttons

  numRefresh(war: CityWarData): void {
    const head = this.ui.getChild('com_head');
    head.getChild('txt_num_l').text = String(war.atkLeft);
    head.getChild('txt_num_r').text = String(war.defLeft);
    head.getChild('txt_npcnum_r').text = war.defTotalNpc ? `+ ${war.defNpcLeft}/${war.defTotalNpc}` : '';
    for (const line of LINES)
      for (const [side, groups] of [
        ['atk', war.atkLines[line]],
        ['def', war.defLines[line]],
      ] as const) {
        const { num, icon } = groups;
        const waiting = this.above.getChild(`com_${side}_${(line + 1) as 1 | 2 | 3}`);
        waiting.visible = num > 0 || !!icon;
        this.showCount(waiting.getChild('txt_num'), groups);
        waiting.setPage('c_own', icon ? 1 : 0);
        waiting.getChild('loader_content').url = icon ? ResConfig.getHeroHeadUrl(icon) : '';
      }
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

  dipatchResp(_side: number): void {
    this.wasDragged = false;
    this.numRefresh(this.war);
    this.btnStateRefresh();
    this.weekGuide();
  }

  retreatResp(): void {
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
    if (nBattleUID !== battleUid) this.war.removeWaitLine(0, 0, nBattleUID);
    timer.callLater(this, this.groupsRefresh);
  }

  private groupsRefresh(): void {
    this.numRefresh(this.war);
    this.btnStateRefresh();
  }

  btnStateRefresh(): void {
    this.buttons.refresh(this.war, this.cityData);
  }

  private get isCrusade(): boolean {
    return isCrusade(this.war);
  }

  private weekGuide(): void {
    if (!SysGameConfig.GUIDE_ONGOING) this.buttons.highlightNeededSide(this.war);
  }

  // Sending groups into the war

  onClickDeploy(side: Side): void {
    const { war, cityData } = this;
    if (war.guideState === TutorialWar.WAITING) {
      this.reqOpenDispatchPanel(Side.DEFENCE);
      guideDone();
      return;
    }
    if (this.isCrusade ? isCrusadeRefused(this.cityId, cityData, side, war.myType) : !isWarTime()) return;
    const npcs = CityWarLogic.geNpcAtkState(war, TimeUtil.curStimeStamp);
    const why =
      (side === Side.ATTACK && attackRefusal(war, cityData, npcs)) ||
      (!war.myType && !this.isCrusade && sideRefusal(side, cityData));
    if (why) {
      prompt(why);
      return;
    }
    const holder = LegionData.getLegionSimpleInfo(cityData?.isPlayerCity() ? cityData.m_nLegionID : 0);
    const isOthers = !!holder && !cityData?.isMyLegion();
    if (side === Side.DEFENCE && npcs >= NpcAttack.SOON && isOthers && ManageBasis.CrossServerLogic?.isCrossService()) {
      prompt(OTHERS_CITY_TEXT, holder.strName);
      return;
    }
    if (this.isAdvisedOtherwise(side, npcs)) return;
    if (!war.myType || war.myType === side) this.reqOpenDispatchPanel(side);
    else prompt(ATTACKS_ALREADY_TEXT);
  }

  /**
   * If the player was sent here to join one side and chooses the other, an adviser (a hero in a dialogue window)
   * objects once. Returns whether he has objected.
   */
  private isAdvisedOtherwise(side: Side, npcs: NpcAttack): boolean {
    const suggested = this.citybt;
    this.citybt = -1;
    if (suggested < 0) return false;
    let talk: TextId = 0;
    if (suggested === Side.ATTACK && side === Side.DEFENCE)
      talk = this.buttons.isUsable(Side.DEFENCE) ? SAYS_ATTACK_TEXT : 0;
    else if (suggested === Side.DEFENCE && side === Side.ATTACK)
      talk = this.buttons.isUsable(Side.ATTACK) ? SAYS_DEFEND_TEXT : 0;
    else if (!isAtWar(this.cityData) && side === Side.DEFENCE && npcs < NpcAttack.SOON) talk = SAYS_ATTACK_TEXT;
    if (!talk) return false;
    openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
      heroid: ADVISER_HERO,
      talk: TemplateReader.getLanguageById(talk),
      isNeedClosk: true,
    });
    return true;
  }

  private reqOpenDispatchPanel(side: Side): void {
    this.dispatchType = side;
    const { cityId, cityData, war } = this;
    const warning = side === Side.ATTACK ? attackWarning(cityId, cityData, war) : null;
    const okHandler = Callback.of(null, () => this.getAvailableHeroInfo());
    if (warning)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.HIDEABLE_QUESTION, ...warning, okHandler });
    else this.getAvailableHeroInfo();
  }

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
    const revived = new Map(splitList(revivedHeroStr).map((entry) => entry.split('_').map(Number) as [number, number]));
    const aryHero = heroCandidates();
    for (const hero of aryHero) hero.nRebirthValue = revived.get(hero.heroData.uid) || 0;
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nCityID: this.cityId,
      nFormationID: BattleType.COMBAT_TYPE_GCZ,
      isOnlyTeamRebirth: this.choosesFallen,
      aryHero,
      hCallback: Callback.of(
        null,
        (uids: number[]) => CityWarLogic.dispatchGroup(this.dispatchType, uids.filter((uid) => uid > 0).join(',')),
        [],
        false,
      ),
    });
  }

  onClickRetreatAll(side: OneSide): void {
    if (this.buttons.revives(side)) {
      this.dispatchType = side;
      this.getAvailableHeroInfo(true);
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
    for (const [uid] of lines.flatMap(({ myGroup }) => myGroup)) CityWarLogic.retreatSingleGroup(Number(uid));
  }

  // Windows about groups, and effects of skills

  /** Opens the window that describes a group. If the group is fighting, the window also describes its opponent. */
  private showGroup(group: CityWarGroupData): void {
    const groupInfo1 = ComCityWarGroup.textOf(group);
    const other = group.state
      ? this.war.groupDataArr.find(
          ({ state, atLine, party, atGrid }) =>
            state && atLine === group.atLine && party !== group.party && Math.abs(atGrid - group.atGrid) <= 1,
        )
      : null;
    if (!other) {
      openPanel(PanelManageIdx.CITY_WAR_GROUPINFO, { data: { groupInfo1 } });
      return;
    }
    const groups = [groupInfo1, ComCityWarGroup.textOf(other)];
    const [first, second] = group.party ? groups.reverse() : groups;
    openPanel(PanelManageIdx.CITY_WAR_BATTLE, { data: { groupInfo1: first, groupInfo2: second } });
  }

  legionUse(user: number, buff: number, legion: number, record: Record<string, string>): void {
    this.skills.legionUse(user, buff, legion, record);
  }

  skillEffPlay(kind: number, legion: number, values: Record<string, number>): void {
    this.skills.skillEffPlay(kind, legion, values);
  }

  // The tutorial's simulated war

  showJump(): void {
    for (const name of ['Btn_Jump', 'mask_jump'] as const) this.ui.getChild(name).visible = true;
  }

  simShowPlay(...units: CityWarDisUnit[]): void {
    for (const unit of units) unit.behavior = BattleConfig.UNIT_BEHAVIOR_ATTACK;
  }

  // Calling the legion, automatic dispatch, rewards, and chat

  /** Calls the members of the legion to this war by a message in the legion's chat. */
  private onClickAssembly(side: Side): void {
    ChatLogic.sendChatLinkInfo({
      chatLinkID: side === Side.ATTACK ? CALL_TO_ATTACK : CALL_TO_DEFENCE,
      strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
      linkValue: String(this.cityId),
    });
  }

  /** Opens the window that sends groups to this city automatically. */
  autoSet(): void {
    if (!PlayerGroupsData.isAutoCWOpen()) {
      if (FunctionMissionData.inst.mapMission.has(AUTO_WAR_MISSION))
        openPanel(PanelManageIdx.FUNCTION_MISSION_DETAIL, { funId: AUTO_WAR_MISSION });
      else FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.TROOPS_AUTO_CW);
      return;
    }
    if (PlayerGroupsData.AutoCWRewardMax) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
        okHandler: Callback.of(null, () => openPanel(PanelManageIdx.FORCE_MAIN, { tab: AUTO_CITY_TAB })),
      });
      return;
    }
    ComFunConfig.SaveLocalUserData(GameDataConfig.GAME_STORAGE_CITYWAR_AUTO_TIPS, CharData.time);
    openPanel(PanelManageIdx.FORCE_AUTO_CITY, {
      groupsArr: PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY, true),
      optionalCityId: this.cityId,
    });
  }

  private giveUp(): void {
    openPanel(PanelManageIdx.LEGION_TF, { tab: this.cityId });
  }

  /**
   * Shows the chest with the player's rewards: for a crusade (an attack that a legion has planned) that has freed the
   * city, or for an attack by an NPC army.
   */
  private refreshBoxDis(): void {
    const { war, cityData } = this;
    const army = cityData && TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, cityData.m_nAtkNpcId);
    if (!war.guideState) {
      war.atkNpcId = army?.id ?? 0;
      war.atkReward = army?.reward ?? '';
    }
    this.ui.getChild('com_box').visible = !!war.atkReward || this.canClaim;
  }

  private get canClaim(): boolean {
    return this.isCrusade && LegionData.getTfAwardState(this.cityData) === 1;
  }

  private openBox(): void {
    if (this.canClaim) CityLogic.sendGetCityResetAward(this.cityId, !LegionData.inst.m_mapTFFirstCityID[this.cityId]);
    else
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward: this.war.atkReward, BoxCom: this.ui.getChild('com_box') });
  }

  /** Animates the claimed rewards, which fly to the button where the player finds them. */
  boxFlayAni(rewards: string): void {
    const targetCom = rewardTarget();
    splitList(rewards).forEach((data, k) =>
      ManageBasis.TweenEffect.createGetItemEffect(
        Object.assign(new ItemEffectTweenData(), {
          data,
          dropComX: stage.width / 2,
          dropComY: stage.height / 2,
          targetCom,
          delay: MS_BETWEEN_FLIGHTS * k,
          isForceShowTargetCom: true,
        }),
      ),
    );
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
    if (news?.type === ChatTypeInterface.CHAT_TYPE_LEGION) this.noteCalls();
    // `refreshList` is set for the player's own messages, which need no red dot.
    if (news?.type === ChatTypeInterface.CHAT_TYPE_LEGION && !news.refreshList) this.flag_chat = true;
    this.showChatDot();
  }

  /**
   * Finds the last call to this war in the legion's chat, because the next call is possible only after a pause.
   * Messages from before `enteredAt` may belong to the previous war for this city.
   */
  private noteCalls(): void {
    const { war } = this;
    for (const { nLinkID, strLinkValue, nChatTimestamp } of ChatLogic.data.getTypeData(
      ChatTypeInterface.CHAT_TYPE_LEGION,
    ))
      if (
        [CALL_TO_ATTACK, CALL_TO_DEFENCE].includes(nLinkID) &&
        strLinkValue === String(this.cityId) &&
        nChatTimestamp >= this.enteredAt
      )
        war.lastMassTime = Math.max(war.lastMassTime, nChatTimestamp);
    this.buttons.refreshAssembly(war);
  }

  private showChatDot(): void {
    this.ui.getChild('btn_chat').showRedPoint(this.flag_chat || ChatLogic.isShowRedDot());
  }

  // Ranking of an NPC attack

  private get isNpcBattle(): boolean {
    const { cityData: city } = this;
    return city?.m_nState === CityState.FOUGHT_FOR && city.m_nWarType === WarType.NPC && !city.m_nAtkRemain;
  }

  private cityUpData(begins = false): void {
    const { ui, isNpcBattle } = this;
    if (begins) this.cityRanCom.beginAtk();
    if (begins || !isNpcBattle) ui.setPage('c_rank', 0);
    ui.getChild('btn_rank').visible = isNpcBattle;
  }

  private toggleRank(): void {
    this.ui.setPage('c_rank', this.ui.getController('c_rank').selectedIndex ? 0 : 1);
    this.ui.getChild('com_rank').getChild('lst_rank').scrollToView(0);
    CityWarLogic.cityWarAtkNpcRankReq();
  }

  private rankFresh(): void {
    if (CityWarLogic.cityWarRank) this.cityRanCom.refresh(CityWarLogic.cityWarRank);
  }

  // Countdown and changes of the city's state

  countDownLoop(): void {
    const { war, cityData, ui } = this;
    const now = TimeUtil.curStimeStamp;
    const fights = isAtWar(cityData);
    if (ui.getController('c_rank').selectedIndex) CityWarLogic.cityWarAtkNpcRankReq();
    const state = cityData?.m_nState ?? CityState.PEACE;
    if (state !== this.cityDataState) {
      this.leaveEndedWar();
      // A truce has interrupted the battle and sent all groups back to their starting places: reload the war.
      if (state === CityState.DECLARED && this.cityDataState === CityState.FOUGHT_FOR && !war.guideState)
        CityWarLogic.cityWarEnter(this.cityId, this.citybt, true);
      this.cityDataState = state;
      this.cityUpData(this.isNpcBattle);
      this.guajiRefresh();
    }
    this.buttons.refreshAssembly(this.war);
    const isLarge = (cityData?.m_temCity?.cityType ?? 0) >= DECLARED_FROM;
    const attackers = TemplateReader.getLanguageById(ATTACKERS_TEXT);
    const isNpcs = !fights && war.warType === WarType.NPC;
    const phase = this.isCrusade && cityData ? crusadePhase(cityData, now) : warPhase(war, fights);
    const { goal, text, legion = war.atkName } = phase;
    ui.getChild('com_head').getChild('txt_name_l').text = (fights && isLarge && legion) || attackers;
    if (isNpcs && !war.end && CityWarLogic.geNpcAtkState(war, now) >= NpcAttack.SOON) {
      war.lineUpAttackers();
      this.numRefresh(war);
    }
    if (isNpcs) this.btnStateRefresh();
    const canAttack = war.myType === Side.ATTACK && this.buttons.isUsable(Side.ATTACK);
    const offer = isNpcs ? Side.DEFENCE : canAttack ? Side.ATTACK : Side.NONE;
    this.clock.show({ goal: war.end ? 0 : goal, text, name: legion || attackers, fights }, offer, now);
  }
}
