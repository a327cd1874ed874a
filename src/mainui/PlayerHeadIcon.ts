import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { AuctionData } from '../shop/auction/AuctionData';
import { MailLogic } from '../social/MailLogic';
import { CityData } from '../worldmap/CityData';
import { Membership } from '../platform/PlayerVipInfoData';
import { FunctionIcon } from './FunctionIcon';
import { Page } from '../ui/framework/Page';
import { openByName } from './hudNames';
import { activeBonusCount, bonusTitle } from './serverBonuses';

const { API } = Proto;
const SHORTCUTS_SETTING = 915074;
const ATTACKED_TEXT = 802101;
const NEW_REPORT_TEXT = 802102;
const BUBBLE_MS = 5000;
/** Position of the red dots, relative to their usual place at the shortcut's upper right corner. */
const DOT_X = -8;
const DOT_Y = 2;
const PAYMENT_FUNCTIONS: number[] = [FunctionManageIdx.RECHARGE_AND_VIP, FunctionManageIdx.RECHARGE_CARD];
/** Names of shortcuts that open the same panel as the icon with the same name. */
const SAME_AS_ICONS = new Set([
  'mail',
  'serverMission',
  'vip',
  'activity',
  'lineup',
  'welfare',
  'MonthlyCard',
  'sign',
  'rank',
  'triggerGift',
  'instance_XB_Shop',
  'auction',
  'Npc_Counter_Attack',
  'drum',
  'Palace',
  'FollowGifts',
  'LegionCitywar',
]);

type Shortcut = UiOf<'MainInterface/MainInterface_Head.lis_fun_item'>;

/** Pages of the controllers `c_KX`: badge of the platform's paid membership. */
enum Badge {
  NONE,
  MEMBER,
  YEARLY_MEMBER,
}

/** Value of `tipsType` for a report of an attack on the player. */
const ATTACKED = 1;

interface MailTip {
  tipsType: number;
  aryId: unknown[];
  com?: UiComponent;
}

/**
 * The player's head, level and power, with shortcuts to mail, rankings and other game features. A setting lists the
 * shortcuts. Beside the head are the server-wide bonuses, the player's rank among the officers of the cities, and a
 * badge for members of the platform that hosts the game.
 *
 * Each part is drawn again after the events that can change it, see `addListeners`.
 */
export class PlayerHeadIcon extends Page<'MainInterface/MainInterface_Head'> {
  m_aryFun: { funId: number; title: string; icon: string }[] = [];
  private m_MailBubble: UiOf<'MainInterface/lbl_pop4'> | null = null;
  private readonly head = this.view.getChild('com_PlayerHead');
  private readonly m_player_icon = this.head.getChild('com_playerHead');
  private readonly m_Reputation = this.head.getChild('btn_reputation');
  private readonly m_player_vip = this.head.getChild('VipBtn');
  private readonly m_player_expslider = this.head.getChild('expBar');
  private readonly m_lodBlue = this.head.getChild('lod_blue');
  private readonly m_lodYearBlue = this.head.getChild('lod_blueyear');
  private readonly lstBuff = this.head.getChild('lst_serverlv');
  private readonly m_lstFun = this.view.getChild('lis_fun');

  constructor() {
    super('MainInterface/MainInterface_Head');
    this.m_lstFun.setRenderer(this, this.onRenderFunIcon);
    this.m_lstFun.on('clickitem', this, this.onClickMainButton);
    this.lstBuff.setRenderer(this, this.onRenderBuff);
    this.lstBuff.on('clickitem', this, () => openPanel(PanelManageIdx.PLAYER_HEAD, { tab: 2 }));
    this.m_player_icon.onClick(this, () => openPanel(PanelManageIdx.PLAYER_HEAD));
    this.m_Reputation.onClick(this, () => openPanel(PanelManageIdx.MAP_REPUTATION_MAIN));
    this.m_player_vip.onClick(this, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP }));
  }

  /** Shows the player's data and keeps them up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.PLAYER_HEAD_ICON)) return false;
    this.view.setPage('c_scene', ManageBasis.SceneManage.CurrSceneID);
    this.init();
    this.LvUPupdate();
    // The badge of a paid membership, and the player's rank among the officers.
    this.blueVipUpdate();
    this.updateReputation();
    this.addListeners();
    return true;
  }

  /** Updates each part of the head after the events that can change it. */
  private addListeners(): void {
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));

    on(this.redraw, E.PLAYER_ATTR_UPDATE, E.PLAYER_ATTR_UPDATE_SPECIFY);
    on(this.setTotalPower, E.HERO_UPDATA, E.BUILD_UPDATE);
    on(this.setName, E.PLAYER_NAME_CHANGE_SUCCESS);
    on(this.updateHead, E.PLAYER_HEAD_UPDATE, E.PLAYER_HEAD_FRAME_UPDATE);
    on(this.onLevel, E.PLAYER_LV_UPDATE);
    on(this.update, E.ACTIVITY_UPDATE, E.ACTIVITY_UPDATE_SUCCESS);
    on(this.updateReputation, E.CITY_OFFICER_LEVEL, E.CITY_OFFICER_MISS_UODATA, E.BAG_UPDATE);
    on(this.blueVipUpdate, E.BLUE_VIP_UPDATE);
    on(this.eventMailBubble, E.BATTLE_MAIL_TIPS);
    on(
      this.updateRedDots,
      E.TIME_AXIS_UPDATE,
      E.MAIL_UPDATE,
      E.VIP_GET_BAG,
      E.AUCTION_MYBID_HIDE_REDPOINT,
      E.AUCTION_MYBID_UPDATA_REDPOINT,
      E.AUCTION_SUCCESS_AUCTION,
    );

    for (const code of [
      API.ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq,
      API.ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq,
      API.ProtoAuction_AuctionGetAuctionInfoReq,
    ])
      GameEventManager.onMsg(code, this, this.updateRedDots);
  }

  getBtn(name: string): UiObject | null {
    return this.shortcut(name) ?? this.view.findChild(name);
  }

  init(): void {
    this.updateHead();
    this.m_player_vip.visible = !SysGameConfig.NOSHOWPAYFLAG;
    this.setData();
  }

  private updateHead(): void {
    PlayerHeadFrameLogic.updateHead(this.m_player_icon);
    this.m_player_icon.showRedPoint(PlayerHeadFrameLogic.inst.isShowRedDot(), 0, 0, 0, 'MainInterface');
    this.showBonuses();
  }

  /** Redraws only once a frame, even if many attributes change. */
  private redraw(): void {
    timer.callLater(this, this.setData);
  }

  /** Shows the player's name, power, VIP level, and his progress to the next level. */
  setData(): void {
    this.view.getChild('player_lv').text = String(CharData.lv);
    this.setName();
    this.setTotalPower();
    const maxLevel = SysGameConfig.HERO_LV_MAX;
    const experienceBar = this.m_player_expslider;
    const nextLevel = TemplateReader.getTemplateById(TemplateReader.USERLV, Math.min(CharData.lv + 1, maxLevel));
    if (nextLevel) experienceBar.max = nextLevel.exp;
    experienceBar.value = CharData.lv >= maxLevel ? experienceBar.max : CharData.exp;
    this.m_player_vip.title = String(CharData.vipLv);
    this.showBonuses();
    const isSeason = CrossServerLogic.inst.isCrossService();
    this.view.setPage('c_scope', isSeason);
    this.updateRedDots();
  }

  private setName(): void {
    this.view.getChild('player_name').text = CharData.charName;
  }

  private setTotalPower(): void {
    this.view.getChild('player_power').text = ComFunConfig.frameValue2(CharData.getTotalPower());
  }

  // Server-wide bonuses

  private showBonuses(): void {
    this.lstBuff.numItems = activeBonusCount();
    const isUnlocked = CharData.lv >= numberSetting(Setting.BONUSES_FROM_LEVEL);
    this.lstBuff.alpha = isUnlocked ? 1 : 0;
    this.lstBuff.touchable = isUnlocked;
  }

  private onRenderBuff(index: number, item: UiObject): void {
    item.text = bonusTitle(index);
  }

  // Shortcuts to other game features

  private onLevel(): void {
    this.LvUPupdate();
    this.updateReputation();
  }

  /** Shows the shortcuts to all unlocked game features in the setting "function:title:icon,…". */
  LvUPupdate(): void {
    const isHidden = (id: number) => SysGameConfig.NOSHOWPAYFLAG && PAYMENT_FUNCTIONS.includes(id);
    this.m_aryFun = splitList(TemplateReader.getGameConfig(SHORTCUTS_SETTING))
      .map((entry) => entry.split(':'))
      .map(([id, title, icon]) => ({ funId: Number(id), title, icon }))
      .filter(({ funId }) => !isHidden(funId) && FunctionManage.inst.IsOpen(funId));
    this.m_lstFun.numItems = this.m_aryFun.length;
  }

  private update(): void {
    if (ManageBasis.GameSocket.isConnected()) this.m_lstFun.numItems = this.m_aryFun.length;
  }

  private onRenderFunIcon(index: number, item: Shortcut): void {
    const { funId, title, icon } = this.m_aryFun[index];
    item.name = FunctionIcon.funIdToName(funId) ?? '';
    item.data = funId;
    item.getChild('title').text = title;
    item.getChild('icon').url = ResConfig.getMainInterfaceRes(icon);
    this.drawRedDot(item);
  }

  /**
   * Shows the red dot of a shortcut. While an auction is running, the red dot of its shortcut also has an animation.
   */
  private drawRedDot(item: Shortcut): void {
    const needsAttention = FunctionIcon.isShowRedDot(item.name);
    item.showRedPoint(needsAttention, 0, DOT_X, DOT_Y, 'MainInterface');
    item.setPage('c_anishow', needsAttention && item.name === 'auction' && AuctionData.inst.IsAuctionOpen());
  }

  private updateRedDots(): void {
    for (const item of this.m_lstFun.children) this.drawRedDot(item as Shortcut);
  }

  private shortcut(name: string): UiObject | null {
    return name ? (this.m_lstFun.children.find((item) => item.name === name) ?? null) : null;
  }

  private onClickMainButton(item: UiObject): void {
    if (item.name === 'mail' && this.m_MailBubble) this.m_MailBubble.visible = false;
    if (item.name === 'Treasure') openPanel(PanelManageIdx.LEGION_BAOKU);
    else if (item.name === 'ActivityCalendar') openPanel(PanelManageIdx.TIME_AXIS);
    else if (SAME_AS_ICONS.has(item.name)) openByName(item.name);
  }

  // Rank, membership and mail bubble beside the head

  /** Shows the player's rank among the officers of the cities, after he has unlocked them. */
  private updateReputation(): void {
    const button = this.m_Reputation;
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER);
    button.visible = isUnlocked;
    if (!isUnlocked) return;
    const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, CharData.PosLv);
    if (!rank) return;
    button.icon = ResConfig.getIconPrestige(rank.image);
    button.title = rank.name;
    button.setPage('c_red', CityData.inst.isShowCityOfficerLevelRed());
  }

  /** Shows the badge of a player who pays for a membership with the platform that hosts the game. */
  private blueVipUpdate(): void {
    const vip = ManageBasis.classes.LoginLogic.PlayerBlueVipInfo;
    const membership = vip?.power ?? Membership.NONE;
    const badge = badgeOf(membership);
    this.view.setPage('c_KX', badge);
    this.head.setPage('c_KX', badge);
    if (badge === Badge.NONE) return;
    const isSuper = membership === Membership.SUPER || membership === Membership.SUPER_YEARLY;
    this.m_lodBlue.url = ResConfig.getBlueVipIcon(vip?.buleVipLevel ?? 0, isSuper);
    this.m_lodYearBlue.url = ResConfig.getBlueVipYearIcon();
  }

  /** Shows a bubble beside the shortcut to the mails when a new battle report has arrived. */
  private eventMailBubble(tip: MailTip): void {
    const mailShortcut = this.shortcut('mail') as UiComponent | null;
    if (!mailShortcut || ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) return;
    this.m_MailBubble ??= UiPackage.createComponent('MainInterface/lbl_pop4')!;
    const bubble = this.m_MailBubble;
    mailShortcut.addChild(bubble);
    // The chat lies below the shortcut, so place the bubble beside it.
    bubble.setXY(72, 42);
    bubble.getChild('title').text = TemplateReader.getLanguageById(
      tip.tipsType === ATTACKED ? ATTACKED_TEXT : NEW_REPORT_TEXT,
    );
    bubble.visible = true;
    timer.once(BUBBLE_MS, MailLogic, MailLogic.hideBubble, [{ ...tip, com: bubble }]);
  }
}

/** The badge for a membership. The "super" memberships have the same badge as the others, with another picture. */
function badgeOf(membership: Membership): Badge {
  switch (membership) {
    case Membership.NORMAL:
    case Membership.SUPER:
      return Badge.MEMBER;
    case Membership.YEARLY:
    case Membership.SUPER_YEARLY:
      return Badge.YEARLY_MEMBER;
    default:
      return Badge.NONE;
  }
}
