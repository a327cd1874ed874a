import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { CharData } from '../../player/CharData';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { CampaginLogic } from '../CampaginLogic';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleDataOne } from '../sim/BattleDataOne';
import type { BattleMountData } from '../sim/BattleMountData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleState, PlayType } from '../sim/states';
import type { BattleScene } from './BattleScene';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { BattleOpening, Opening } from './BattleOpening';
import { CasterBanners } from './CasterBanners';
import { SPEED_KEY } from './speedAndSkipping';

type Rider = UiProgressBar<'Battle/BattleUI.head_rider'> | UiProgressBar<'Battle/BattleUI.head_riderEnemy'>;

const SKIP_FREE = 0;
const SKIP_LOCKED = 1;
const SKIP_HIDDEN = 2;
const NEEDS_VIP_TEXT = 108529;
const NEEDS_PRIVILEGE_TEXT = 108543;
const ASK_TO_LEAVE_TEXT = 108588;
const NO_SPEED_TEXT = 105481;
const NO_MORE_SPEED_TEXT = 108442;
/** Values (0 to 100) of the bar beside a mount's portrait. */
const NO_MORALE_VALUE = 11;
const FULL_MORALE_VALUE = 91;
/** Difference between the hit points of both sides, in percent, from which on the stronger side is marked. */
const CLEAR_LEAD = 5;

/** Page numbers of the UI controller "c_leader": the side with a crown. */
enum Leader {
  NONE,
  LEFT,
  RIGHT,
}

/** Indexes of `PLAY_SPEED`. */
enum Speed {
  NORMAL,
  DOUBLE,
}

/** The interface over a battle: portraits, clock, skill banners and buttons. */
export class BattleUI extends ComponentBasis<'Battle/BattleUI'> {
  private static instance: BattleUI | null = null;

  battleScene!: BattleScene;
  battleData!: BattleData;
  inited = false;
  /** Darkens the field during the opening. */
  m_btnAutoClose!: UiOf<'Common/DialogMask'>;
  opening!: BattleOpening;
  banners!: CasterBanners;
  spdMaxIndex = 0;

  private skipState = SKIP_HIDDEN;
  /**
   * Time (`timer.now`) from which the battle can be skipped. An earlier tap may be meant for the window with the
   * enemy's leader.
   */
  skipFrom = 0;
  private shownSecond = -1;

  constructor() {
    super();
    BattleUI.instance = this;
  }

  static get inst(): BattleUI {
    return BattleUI.instance ?? new BattleUI();
  }

  /** Prepares the interface for a new battle. The first call also creates its buttons and bars. */
  init(scene: BattleScene, battle: BattleData): void {
    this.battleScene = scene;
    this.battleData = battle;
    if (!this.inited) this.build();
    this.m_btnAutoClose.setSize(stage.width, stage.height);
    this.opening.beginAniPlaying = Opening.NOT_STARTED;
    // The result window of the last battle has hidden the interface.
    this.visible = true;
    this.refreshUI();
    this.onDisplay();
  }

  /** Creates the interface when the first battle begins. Later battles use it again. */
  private build(): void {
    this.inited = true;
    this.m_btnAutoClose = UiPackage.createComponent('Common/DialogMask')!;
    this.m_btnAutoClose.visible = false;
    this.m_btnAutoClose.touchable = false;
    this.addChild(this.m_btnAutoClose);
    const view = UiPackage.createComponent('Battle/BattleUI')!;
    this.m_comBase = view;
    this.addChild(view);
    view.setPage('c_zw', CharData.isSmallGame());
    view.opaque = true;
    this.onSwitch(this, this.click);
    view.getChild('btn_jump').onClick(this, this.quickEnd);
    view.getChild('btn_speed').onClick(this, this.changeSpeed);
    view.getChild('btn_exit').onClick(this, this.quit);
    this.opening = new BattleOpening(view, this.m_btnAutoClose);
    this.banners = new CasterBanners(view);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    const shown = super.onDisplay(record);
    GuideMissionLogic.check2Speed();
    return shown;
  }

  /** Shows both sides' leaders and mounts and the battle's title, at the beginning of each wave. */
  refreshUI(): void {
    const { view, battleData: battle } = this;
    // The highest play speed depends on the player's level, and on a card that he can buy.
    this.spdMaxIndex = BattleViewLogic.getBattleSpeed(RechargeLogic.judgeCardValid(), CharData.lv);
    this.hideBtn();
    const top = view.getChild('com_top');
    const [leftSide, rightSide] = leftAndRight(battle.atkBaseNow, battle.defBaseNow);
    this.iconDis(leftSide, top.getChild('com_head_left').getChild('icon'), view.getChild('head_rider'));
    this.iconDis(rightSide, top.getChild('com_head_right').getChild('icon'), view.getChild('head_riderEnemy'));
    // In battles between others, which the player only watches, neither side is his.
    const isOwn = leftSide.playerUid === String(CharData.playerUid);
    view.getChild('side_left').getChild('text_you').visible = isOwn;
    this.refresh();
    this.showTitle(battle);
    this.refreshPerSec();
    timer.loop(1000, this, this.refreshPerSec);
  }

  private showTitle({ title, type, instId }: BattleData): void {
    const { view } = this;
    view.getChild('gp_title').visible = !!title;
    if (title) view.getChild('text_title').text = BattleViewLogic.getTitleStr(String(title), type, instId);
  }

  private iconDis(side: BattleDataOne, head: { url: string }, rider: Rider): void {
    head.url = ResConfig.getHeroHeadUrl(side.icon);
    rider.visible = !!side.mount;
    if (side.mount) rider.getChild('load_icon').url = ResConfig.getIconHorseHeadUrl(side.mount.defId, 'btd');
  }

  /** Updates the clock, the morale of the mounts and the remaining hit points of both sides. */
  refresh(): void {
    const { view, battleData: battle } = this;
    const seconds = battle.secTime();
    // Drawing text is slow, and this method runs several times per second.
    if (seconds !== this.shownSecond) {
      this.shownSecond = seconds;
      view.getChild('txt_time').text = TimeUtil.getTimeStr(seconds, TimeUtil.ms);
    }
    const [leftSide, rightSide] = leftAndRight(battle.atkBaseNow, battle.defBaseNow);
    this.refreshMountMp(leftSide.mount, view.getChild('head_rider'));
    this.refreshMountMp(rightSide.mount, view.getChild('head_riderEnemy'));
    const [leftUnits, rightUnits] = leftAndRight(battle.attArr, battle.defArr);
    const [leftHealth, rightHealth] = [health(leftUnits), health(rightUnits)];
    view.getChild('side_left').value = leftHealth;
    view.getChild('side_right').value = rightHealth;
    const lead = leftHealth - rightHealth;
    if (Math.abs(lead) < CLEAR_LEAD) view.setPage('c_leader', Leader.NONE);
    else view.setPage('c_leader', lead > 0 ? Leader.LEFT : Leader.RIGHT);
  }

  /** Shows the morale of a mount. With full morale its portrait glows. */
  private refreshMountMp(mount: BattleMountData | undefined, bar: Rider): void {
    if (!mount) return;
    const morale = mount.mp / BattleConfig.SKILL_MAX_PT_HORSE;
    const value = Math.round(morale * (FULL_MORALE_VALUE - NO_MORALE_VALUE)) + NO_MORALE_VALUE;
    if (bar.value === value) return;
    bar.value = value;
    bar.setPage('isFull', value >= FULL_MORALE_VALUE);
  }

  // Skipping and leaving

  /** Updates the buttons to leave and to skip the battle, which appear after some time. */
  refreshPerSec(): void {
    const { view, battleData: battle } = this;
    const canLeave = battle.timePass() >= battle.escape;
    view.getChild('gp_escape').visible = canLeave;
    this.setSkip(this.isFighting() ? this.judgeSkip() : SKIP_HIDDEN);
  }

  /** Whether a wave is being fought which the player has not skipped. */
  private isFighting(): boolean {
    const { procControl, playControl } = this.battleScene;
    const isOver = this.battleData.state === BattleState.ENDED || procControl?.quickEnd;
    const isBetweenWaves = playControl.switching;
    if (isOver || isBetweenWaves) return false;
    // The player may still be tapping on the window with the enemy's leader until `skipFrom`.
    return this.opening.beginAniPlaying !== Opening.NOT_STARTED && timer.now >= this.skipFrom;
  }

  /**
   * State of the button that skips the battle. Some battles can be skipped by everybody, others only with a VIP level
   * (`skipF`) or a privilege (`skipG`). Players without these see a locked button with the reason.
   */
  private judgeSkip(): number {
    const { battleData: battle, view } = this;
    // Everybody can skip, for example, if the player only watches or if the battle already takes 30 seconds.
    const canEverybodySkip = BattleViewLogic.jumpJudge(battle);
    if (canEverybodySkip) return SKIP_FREE;
    const isForVip = Number(battle.skipF) > 0;
    const isForPrivilege = Number(battle.skipG) > 0;
    const canNobodySkip = !isForVip && !isForPrivilege;
    // Where nothing can be bought, the game does not mention what only paying players get.
    if (canNobodySkip || SysGameConfig.NOSHOWPAYFLAG) return SKIP_HIDDEN;
    // `isRYTX`: whether the player has bought the glory privilege.
    const hasPrivilege = isForPrivilege && ManageBasis.classes.ActivityPrivilegeLogic.isRYTX();
    if (hasPrivilege) return SKIP_FREE;
    const hasVipLevel = isForVip && BattleViewLogic.jumpJudgeVip(battle, CharData.vipLv);
    // Visible only beside the locked button.
    view.getChild('txt_skipinfo').text = this.skipReason();
    return hasVipLevel ? SKIP_FREE : SKIP_LOCKED;
  }

  private skipReason(): string {
    const { skipF } = this.battleData;
    return Number(skipF) > 0
      ? TemplateReader.getLanguageById2(NEEDS_VIP_TEXT, skipF)
      : TemplateReader.getLanguageById(NEEDS_PRIVILEGE_TEXT);
  }

  private setSkip(state: number): void {
    this.skipState = state;
    this.view.setPage('c_skipshow', state);
    this.view.getChild('btn_jump').setPage('c_ani', state === SKIP_FREE);
  }

  /** Skips the rest of the battle, or says what the player needs for this. */
  quickEnd(info?: PointerInfo): void {
    info?.stop();
    if (this.skipState === SKIP_LOCKED) {
      prompt(this.skipReason());
      return;
    }
    const isBetweenWaves = this.battleScene.playControl.switching;
    if (this.skipState !== SKIP_FREE || isBetweenWaves) return;
    // Ends the opening animation, if it is still playing.
    const isSkipped = true;
    this.opening.playBeginEnd(isSkipped);
    this.hideBtn();
    this.battleScene.battleQuickEnd();
  }

  /** Leaves the battle. The player must confirm this if it counts as a defeat. */
  quit(info?: PointerInfo): void {
    info?.stop();
    // `escape`: the seconds after which the player may leave this type of battle.
    const isTooEarly = this.battleData.timePass() < this.battleData.escape;
    if (isTooEarly) return;
    if (!CampaginLogic.losesByLeaving(this.battleData)) {
      this.leave();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      popupID: MessageBoxID.LEAVE_BATTLE,
      content: TemplateReader.getLanguageById(ASK_TO_LEAVE_TEXT),
      okHandler: Callback.of(this, this.leave),
    });
  }

  private leave(): void {
    this.battleScene.battleEnd(true);
  }

  click(): void {
    this.battleScene.battleStage.disStar();
  }

  private hideBtn(): void {
    this.setSkip(SKIP_HIDDEN);
    this.view.getChild('btn_speed').visible = false;
    this.view.getChild('gp_escape').visible = false;
  }

  // Play speed

  /** Changes to the next play speed: ×1, ×2 from a certain level on, ×3 for owners of a card, and then ×1 again. */
  changeSpeed(info?: PointerInfo): void {
    info?.stop();
    const hasFixedSpeed = this.battleData.speedup !== 1;
    if (hasFixedSpeed) return;
    const { spdMaxIndex: highestSpeed } = this;
    // The player's level is too low for any other speed.
    if (highestSpeed === Speed.NORMAL) {
      prompt(NO_SPEED_TEXT, BattleConfig.PLAY_SPEED2_LEVEL);
      return;
    }
    const speed = BattleConfig.PLAY_SPEED_INDEX;
    const speedCount = highestSpeed + 1;
    const nextSpeed = (speed + 1) % speedCount;
    // The player goes back to ×1, and learns that he needs a card for ×3.
    const lacksCard = speed === Speed.DOUBLE && highestSpeed === Speed.DOUBLE;
    if (lacksCard && !SysGameConfig.NOSHOWPAYFLAG) prompt(NO_MORE_SPEED_TEXT);
    this.setSpeed(nextSpeed);
  }

  private setSpeed(speed: number): void {
    BattleConfig.PLAY_SPEED_INDEX = speed;
    BattleConfig.PLAY_SPEED_PLAYER = BattleConfig.PLAY_SPEED_NOW = BattleConfig.PLAY_SPEED[speed];
    // A mission for new players asks for double speed.
    GuideMissionLogic.check2Speed();
    this.speedUIRefresh();
    this.battleScene.battleStage.changePlaySpeed();
    ComFunConfig.SaveLocalUserData(SPEED_KEY, speed);
  }

  speedUIRefresh(): void {
    const button = this.view.getChild('btn_speed');
    const { speedup, playType } = this.battleData;
    button.visible = speedup === 1 && playType !== PlayType.TUTORIAL;
    button.setPage('speed', BattleConfig.PLAY_SPEED_INDEX);
    button.setPage('c_ani', button.visible && this.spdMaxIndex > BattleConfig.PLAY_SPEED_INDEX);
  }

  playZhanguEnd(): void {
    this.speedUIRefresh();
    this.refreshPerSec();
  }

  // Damage counter of a connect skill (a reaction to a buff on an enemy)

  /** Shows the damage in the colour of the side that strikes. */
  showHarm(text: string, isEnemy: boolean): void {
    const harm = this.view.getChild('com_involved_harm');
    harm.setPage('c_enemy', isEnemy);
    harm.visible = true;
    harm.getChild('text_desc').text = text;
  }

  hideHarm(): void {
    if (this.inited) this.view.getChild('com_involved_harm').visible = false;
  }

  // End of a wave and of the battle

  playRoundEnd(): void {
    this.refresh();
    this.banners.cleanSkillName();
  }

  battleEnd(): void {
    MessageBox.remove(MessageBoxID.LEAVE_BATTLE);
    this.hideBtn();
    this.refresh();
    this.clean();
    this.banners.cleanSkillName();
  }

  clean(): void {
    timer.clearAll(this);
  }

  /** Scales the interface with the screen. On wide screens its parts move apart, and the opening images grow. */
  resize(): void {
    if (!this.inited) return;
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    this.view.setScale(scale, scale);
    this.view.setSize(this.width / scale, this.height / scale);
    const imageScale = this.view.width / stage.designWidth;
    this.view.getChild('img_ani_bg').setScale(imageScale, imageScale);
    this.view.getChild('img_ani_text').setScale(imageScale, imageScale);
    this.m_btnAutoClose.setSize(stage.width, stage.height);
  }
}

/** What belongs to the attackers and to the defenders, in the order on the screen: the player's side is on the left. */
const leftAndRight = <T>(attackers: T, defenders: T): [left: T, right: T] =>
  BattleViewConfig.REVERSE ? [defenders, attackers] : [attackers, defenders];

/** Remaining hit points of a side in percent. */
function health(side: readonly BattleUnitData[]): number {
  let hitPoints = 0;
  let maxHitPoints = 0;
  for (const { hp, maxhp, isSummon } of side) {
    if (isSummon) continue;
    hitPoints += Math.max(0, hp);
    maxHitPoints += maxhp;
  }
  return Math.ceil((100 * hitPoints) / (maxHitPoints || 1));
}
