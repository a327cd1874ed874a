import { ClientVersion } from '../core/ClientVersion';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType, TAVO_PLATFORMS } from '../core/PlatformType';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { getJson } from '../engine/Http';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { LoginLogic } from '../net/LoginLogic';
import { PlayerLoginData } from '../net/PlayerLoginData';
import type { ServerEntry } from '../net/ServerEntry';
import { Proto, type Request } from '../proto/Proto';
import { PaymentWindow } from './PayAnswerData';
import { copyText } from './copyText';
import { appAddress, frameAddress, openAddress } from './openAddress';
import { Membership, type PlayerVipInfoData } from './PlayerVipInfoData';
import { ShellBridge } from './ShellBridge';
import { UserUploadDataType } from './UserUploadDataType';

type NewOrder = Partial<Request<'ProtoPlayer_PlayerRechargeNewOrderReq'>>;

/** Names of the classes in the native apps whose functions the client calls. */
const PtSdkUrl_Android = 'demo.PtSdkUrl';
const PtSdkUrl_IOS = 'PtSdkUrl';
const SHELL_CLASS_GENERAL = 'demo.JSBridge';

/**
 * Numbers of the distribution channels of the Brelin build, by the place where players get it: website, app store,
 * emulator and so on.
 */
const BRELIN_CHANNELS: Record<string, string> = {
  official: '10101',
  web: '10102',
  store: '10103',
  partner: '10105',
  emulator: '10106',
  test: '10107',
  store1: '10201',
  store2: '10202',
  store3: '10203',
  store4: '10204',
  store5: '10205',
  store6: '10206',
  store7: '10207',
  store8: '10208',
  store9: '10209',
  store10: '10210',
  store11: '10211',
  store12: '10212',
  store13: '10213',
  store14: '10214',
};
/** Value of `otherParam` that the server expects with every login of the distribution channel Brelin. */
const BRELIN_PARAM = 'it_qploqiqplkk|36752';
const BRELIN_PLATFORMS: readonly string[] = [
  PlatformType.Brelin_Android,
  PlatformType.Brelin_MV_Android1,
  PlatformType.Brelin_MV_Android2,
];
const TAVO_ACCOUNT = 'valdogame';

/** Side of the notch in the app's messages. Other values mean the right side. */
const LEFT = 1;
/** Distribution channels whose payments always show a QR code. */
const QR_CODE_CHANNELS = [410, 600];
/** Kinds of reports after which `updatePlayerList` saves the player's data for the login screen. */
const LISTED_REPORTS = [
  UserUploadDataType.ENTER_GAME,
  UserUploadDataType.LEVEL_UP,
  UserUploadDataType.CHANG_FRAME,
  UserUploadDataType.CHANG_AVATAR,
];
const LONGEST_LISTED_NAME = 20;
/** Value used instead of an address: the host page hides the panel and opens nothing in its place. */
const OPENS_NOTHING = '-1';

/** Values of an order that `payOnAndroid` passes to the app. */
interface Order {
  orderId: string;
  productId: number | string;
  productName: string;
  currencyAmount: number;
  virtualCurrencyAmount: number;
  playerUid: number;
  playerName: string;
  ServerID?: number | string;
  serverName?: string;
  paymentType: number | string;
  extentData: string;
  currencyType: string;
}

/** Connects the client with the native app or web page around it, in both directions. */
export class QF_SdkProcess {
  private static _inst: QF_SdkProcess | null = null;

  static get inst(): QF_SdkProcess {
    return (QF_SdkProcess._inst ??= new QF_SdkProcess());
  }

  /** Whether the player has logged in through the distribution channel and has not logged out since. */
  static isLogin = false;

  passport = '';
  /** A `PlatformType`; "0" until the player has logged in through a distribution channel. */
  platform = '0';
  channel = '0';
  bIsBindPhone = false;
  private readonly bridge: ShellBridge | null;
  private readonly general: ShellBridge | null;

  constructor() {
    const { android, ios } = this.device;
    this.bridge = android || ios ? ShellBridge.create(android ? PtSdkUrl_Android : PtSdkUrl_IOS, ios) : null;
    this.general = android ? ShellBridge.create(SHELL_CLASS_GENERAL, false) : null;
  }

  // Start of the app: splash screen, notch and version of the game's files

  JsSuccess(): void {
    this.bridge?.call('JsSuccess');
  }

  /** Reads "x1,y1,x2,y2|side|packages": the screen's notch, its side, and the apps on the device. */
  GameInitCom(): void {
    const [numbers, side, packages] = String(this.bridge?.call('GameInitCom') ?? '').split('|');
    if (packages !== undefined) SysGameConfig.PackageName = packages.split(',');
    const notch = readNotch(numbers);
    if (!notch) return;
    // Small notches count only on iOS.
    const mustStayFree = this.device.ios || !notch.isSmall;
    keepFree(side, mustStayFree ? notch.rightEdge : 0);
  }

  /** On web pages, the host page says how much space stays free at the sides. */
  webGameInitCom(): void {
    SysGameConfig.NotchLeft = Math.max(0, Number(hostPage.webGameBarLeft) || 0);
    SysGameConfig.NotchRight = Math.max(0, Number(hostPage.webGameBarRight) || 0);
  }

  /** Whether the distribution channel, and not the game, handles login and payment. */
  getSdkStatus(): boolean {
    return Number(this.device.page ? askHostPage('getSdkStatus') : this.bridge?.call('getSdkStatus')) === 1;
  }

  ChangeFlashText(text: string): void {
    this.bridge?.call('ChangeFlashText', text);
  }

  ChangeFlashProgress(percent: number): void {
    this.bridge?.call('ChangeFlashProgress', percent);
  }

  HideSplash(): void {
    this.bridge?.call('hideSplash');
  }

  GetResourcesVersion(): number {
    return Number(this.bridge?.call('getResourcesVersion') ?? 0) || 0;
  }

  SetResourcesVersion(version: number): void {
    this.bridge?.call('setResourcesVersion', version);
  }

  // Login, logout and deletion of the player's account at the distribution channel

  /** Starts the login of the distribution channel, which then calls `loginSuccess`. A web page has the account already. */
  Login(): void {
    if (GameConfig.isUseSdk !== 1) return;
    QF_SdkProcess.isLogin = true;
    if (this.bridge) {
      this.bridge.call('Login');
    } else if (this.device.page) {
      this.loginSuccess(askHostPage<string>('getUidAndtoken') ?? '');
    }
  }

  Logout(): void {
    if (this.endChannelLogin()) this.bridge?.call('Logout');
  }

  AccountSwitch(): void {
    if (this.endChannelLogin()) this.bridge?.call('AccountSwitch');
  }

  /** Asks the distribution channel to delete the account. The channel first asks the player for confirmation. */
  DeleteAccount(): void {
    const isAccountOfChannel = GameConfig.isUseSdk === 1;
    if (!QF_SdkProcess.isLogin || !isAccountOfChannel) return;
    const server = LoginLogic.selectServer;
    // `CharData` is missing while the game is loading.
    const { charName = '', lv = 0, playerUid = 0 } = ManageBasis.CharData ?? {};
    this.bridge?.callPlain('DeleteAccount', {
      loginname: this.passport,
      serverID: server?.id ?? '',
      serverIP: server?.ip ?? '',
      serverName: server?.name ?? '',
      playerName: charName,
      level: lv,
      playerUid,
      extend: hostPage.testchannel,
    });
  }

  /** Called by the distribution channel after its login: logs in with the same account in the game. */
  loginSuccess(text: string): void {
    const { account, channel, appVersion } = readAccount(text);
    const { passport, platform } = account;
    if (!passport) return;
    const hasAccountChanged = this.passport && passport !== this.passport;
    // The new account must not continue the session of the previous one.
    if (hasAccountChanged && ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN) this.logoutCallback();
    // While an app store reviews a version, the client hides payments and the like.
    if (appVersion !== undefined) this.detectStoreReview(appVersion, platform);
    this.platform = platform;
    this.channel = channel;
    LoginLogic.sendGetLoginInfoMsg(account);
  }

  /** Called by the distribution channel after its logout. */
  logoutCallback(): void {
    QF_SdkProcess.isLogin = false;
    ManageBasis.SceneManage.IsChangeScene = false;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }

  SetPreTestStatus(status: number): void {
    if (this.device.android) this.bridge?.call('SetPreTestStatus', status);
  }

  // Functions of the device and the native app

  /** Whether a native app surrounds the page. */
  get isInApp(): boolean {
    return !!this.bridge;
  }

  JsCommon(name: string, data: object): void {
    this.bridge?.callPlain('JsCommon', name, data);
  }

  /** Kind 1 opens the distribution channel's window to bind a phone, kind 2 checks whether one is bound. */
  chekSDKapi(kind: number | string, extra = ''): void {
    this.bridge?.callPlain('chekSDKapi', String(kind), extra);
  }

  checkIsBingdingPhone(): void {
    this.bridge?.call('checkIsBingdingPhone');
  }

  /** Called by the distribution channel with its reply to `chekSDKapi`. `state` 1: a phone is bound. */
  recvSDKapiState(kind: number, state: number | string): void {
    if (kind === 1 || kind === 2) this.setPhoneBound(Number(state) === 1);
  }

  recvBindPhoneState(state: string): void {
    this.setPhoneBound(state === '1');
  }

  copyOfficialAccounts(): void {
    this.bridge?.call('CopyOfficialAccounts', TAVO_PLATFORMS.includes(this.platform) ? TAVO_ACCOUNT : '');
  }

  openWeb(address: string): void {
    const url = this.device.android ? appAddress(address) : null;
    if (url) this.bridge?.call('openWeb', url);
  }

  /** Opens a web page in the app's own view, above a part of the screen. */
  openWebView(address: string, x: number, y: number, width: number, height: number): void {
    const url = frameAddress(address);
    if (url) this.bridge?.callPlain('openExternalWeb', url, x, y, width, height, true);
  }

  closeWebView(): void {
    this.bridge?.callPlain('closeExternalWeb');
  }

  /** Asks the native app to play its video. Returns false outside a native app. */
  PlayVideo(): boolean {
    this.bridge?.call('PlayVideo');
    this.general?.call('PlayVideo');
    return !!this.bridge;
  }

  ApkUpdate(value: unknown): void {
    this.bridge?.call('ApkUpdate', value);
  }

  CloseGame(): void {
    this.bridge?.call('CloseGame');
  }

  Back(): void {}

  /** Restarts the client, for instance after an update or a lost connection. */
  RestartUpdate(): void {
    if (this.device.android) this.bridge?.call('RestartUpdate');
    else if (this.device.page && typeof hostPage.reload === 'function') askHostPage('reload');
    else globalThis.location?.reload();
  }

  /** Called by the app when the notch has moved, for instance after the device was turned. */
  jni_notch(text: string): void {
    const [numbers, side] = text.split('|');
    const notch = readNotch(numbers);
    if (!notch) return;
    keepFree(side, notch.isSmall ? 0 : notch.width);
    // All windows move out of the notch. A small one covers nothing.
    if (!notch.isSmall) stage.event('resize');
  }

  setClipboardData(text: string): void {
    copyText(text);
  }

  /** Returns the text on the clipboard, or an empty text if no app can return it at once. */
  clipboardText(): string {
    return String(this.bridge?.call('ReadClipboard') ?? '');
  }

  /** Called by the app with the text on the clipboard: fills it into the window for gift codes, if that is open. */
  ReadClipboard(text: string): void {
    const panels = ManageBasis.PanelManage;
    if (!panels.IsPanelShow(PanelManageIdx.PLAYER_CDK)) return;
    panels.getPanelById(PanelManageIdx.PLAYER_CDK)?.setReadClipboard(text);
  }

  // Reports about the player and about errors

  /**
   * Reports a step of the player, such as a login or a new level, to the distribution channel. Some steps also update
   * his entry in the server list of the login screen.
   */
  UserUploadData(kind: UserUploadDataType, taskName = ''): void {
    const server = LoginLogic.selectServer;
    if (!server) return;
    const record = this.playerRecord(kind, taskName, server);
    if (LISTED_REPORTS.includes(kind)) this.updatePlayerList(record);
    if (GameConfig.isUseSdk !== 1) return;
    if (this.device.page) askHostPage('report', record);
    else this.bridge?.call('UserUploadData', record);
  }

  /** The player's data in the form that distribution channels expect. */
  private playerRecord(kind: UserUploadDataType, taskName: string, server: ServerEntry) {
    const { CharData } = ManageBasis;
    const frameId = ManageBasis.classes.PlayerHeadFrameLogic.inst.m_nCurID;
    const frame = TemplateReader.getTemplateById(TemplateReader.HEAD_FRAME, frameId);
    const legion = this.legion;
    return {
      type: kind,
      serverID: server.id,
      serverIP: server.ip,
      serverName: server.name,
      playerName: CharData.charName,
      level: CharData.lv,
      vipLv: CharData.vipLv,
      headFrameID: frame ? frameId : 0,
      headFrameName: frame ? frame.name : '无',
      playerUid: CharData.playerUid,
      gold: CharData.gold,
      CharCreateTime: CharData.CharCreateTime,
      legionID: legion.id,
      legionName: legion.name,
      legionLevel: legion.level,
      imgid: `${CharData.getHeadId}:${frameId}`,
      LeaderName: legion.leader,
      TotalPower: CharData.TotalPower,
      totalPayAmount: CharData.Goldcost,
      totalOnlineTime: CharData.LoginDuration,
      mainTaskName: taskName,
      roleGradeDesc: 'lv',
      balance: '钻石',
      // The game has no professions and no roles in a guild, but the channels expect these fields.
      professionid: 0,
      profession: '无',
      guildroleid: 0,
      guildrolename: '无',
      roleGradeUTime: 0,
    };
  }

  /** Values that every analytics record begins with. */
  genBaseUploadData(): Record<string, unknown> {
    const { CharData } = ManageBasis;
    const uid = CharData.playerUid;
    // A player's id is the number of his zone, followed by four digits.
    const zone = Math.floor(uid / 10000);
    const legion = this.legion;
    return {
      server_time: Math.floor(CharData.time),
      def_account_id: this.passport,
      playerUid: String(uid),
      role_id: String(uid),
      role_name: CharData.charName,
      zone_id: zone,
      zone_name: String(zone),
      current_zone_id: LoginLogic.selectServer?.serverId ?? -1,
      role_level: CharData.lv,
      vip_level: CharData.vipLv,
      power: CharData.TotalPower,
      league_id: String(legion.id),
      league_name: legion.name,
      league_position: String(legion.job),
      power_rank: CharData.powerRank,
      money: CharData.gold,
    };
  }

  /** Reports an error of the client to the log and to the app. `address` says where it happened. */
  alertGlobalError(message: string, address: string, line = 0): void {
    const { CharData } = ManageBasis;
    const versions = `build ${ClientVersion.buildVersionClient}, tables ${SysGameConfig.TempVersion}`;
    report(
      CharData?.playerUid
        ? `error of player ${CharData.playerUid} ${CharData.charName}, ${versions}: ${message}`
        : `error before the login: ${message}`,
    );
    if (this.device.android) this.bridge?.call('alertGlobalError', message, address, line);
    else {
      // Apps for iOS receive a random number in place of the line.
      const randomLine = Math.floor(Math.random() * 1e8);
      this.bridge?.call('alertGlobalError', { line: randomLine, msg: message || '', url: address });
    }
  }

  // Payments

  /** Begins a payment. A host page may first add its own data to the order. */
  doPayPre(order: NewOrder): void {
    const isInHostPage = GameConfig.isUseSdk === 1 && this.device.page;
    const lacksChannel = isInHostPage && !hostPage.testchannel;
    // Payments in a host page need a distribution channel.
    if (lacksChannel) return;
    const canPageAddData = isInHostPage && typeof hostPage.doPayPre === 'function';
    if (canPageAddData) askHostPage('doPayPre', order, (body: NewOrder) => this.doPayPreCb(body));
    else this.doPayPreCb(order);
  }

  doPayPreCb(order: NewOrder): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerRechargeNewOrderReq, order, { once: true });
  }

  /**
   * Called when the server has created an order: opens the payment of the distribution channel. Without a channel, only
   * test pages can pay.
   */
  Pay(
    orderId: string,
    productId: number | string,
    productName: string,
    currencyAmount: number,
    virtualCurrencyAmount: number,
    paymentType: number | string,
    extentData = '',
    currencyType = 'CNY',
    extra: unknown = undefined,
  ): void {
    const hasChannel = GameConfig.isUseSdk === 1;
    if (!hasChannel && !hostPage.testPayment) return;

    const { CharData } = ManageBasis;
    const server = LoginLogic.selectServer;
    const product = TemplateReader.getTemplateById(TemplateReader.RECHARGE, productId);
    const record = {
      orderId,
      productId,
      productName,
      currencyAmount,
      virtualCurrencyAmount,
      paymentType,
      extentData,
      currencyType,
      ServerID: server?.id,
      serverName: server?.name,
      playerUid: CharData.playerUid,
      playerName: CharData.charName,
      level: CharData.lv,
      vipLv: CharData.vipLv,
      totalOnlineTime: CharData.LoginDuration,
      TotalPower: CharData.TotalPower,
      payUrl: hostPage.payUrl || '',
      googleStr: product?.googleStr ?? '',
      iosStr: product?.iosStr ?? '',
      reType: product?.type ?? 0,
      reFunid: product?.fun ?? 0,
    };

    if (!hasChannel) {
      askHostPage('testPayment', record, (answer: unknown) => this.doPayCb(answer as never));
      return;
    }
    if (this.device.page) {
      this.doPay(record, extra);
      return;
    }
    if (this.device.android) this.payOnAndroid(record);
    this.bridge?.call('buy', record);
  }

  /** Apps for Android receive each order twice: here with its values one by one, then as a record (`buy`). */
  private payOnAndroid(order: Order): void {
    this.bridge?.call(
      'pay',
      order.orderId,
      order.productId,
      order.productName,
      order.currencyAmount,
      order.virtualCurrencyAmount,
      String(order.playerUid),
      order.playerName,
      String(order.ServerID ?? ''),
      order.serverName ?? '',
      order.paymentType,
      order.extentData,
      order.currencyType,
    );
  }

  /** Passes an order to the host page, which opens the payment of its distribution channel. */
  doPay(record: object, extra: unknown): void {
    if (!hostPage.testchannel) return;
    const order = Object.assign(record, { otherArr: extra });
    askHostPage('doPay', order, (answer: unknown) => this.doPayCb(answer as never));
  }

  /** Continues a payment with the host page's reply: shows a QR code or a payment page, or opens an address. */
  doPayCb(
    answer: { qcode?: string; mini_code?: string; open_code?: string; panelType?: number } | null | undefined,
  ): void {
    if (!answer) return;
    const showsQrCode = QR_CODE_CHANNELS.includes(Number(hostPage.testchannel)) || answer.qcode;
    if (showsQrCode) openPanel(PanelManageIdx.PAY_SDK_POP, { ...answer, panelType: PaymentWindow.QR_CODE });
    else if (answer.mini_code) openPanel(PanelManageIdx.PAY_SDK_POP, { ...answer, panelType: PaymentWindow.WEB_PAGE });
    else if (answer.open_code) openAddress(answer.open_code);
  }

  // VIP membership of the host platform, and panels that the host page replaces

  /** Reads the player's membership with the host platform. With `send`, the server receives it too. */
  GetBlueVipInfoSucess(send = true): void {
    const info = hostPage.loginParams?.vip_info;
    if (!info) return;
    // Depending on the page, the host platform calls its membership blue or yellow.
    const isBuleVip = !!(info.is_blue_vip || info.is_yellow_vip);
    const isBuleYearVip = !!(info.is_blue_year_vip || info.is_yellow_year_vip);
    const isSuperBuleVip = !!(info.is_super_blue_vip || info.is_yellow_high_vip);
    const buleVipLevel = Number(info.blue_vip_level || info.yellow_vip_level || 0);
    const power = membershipOf(isBuleVip, isSuperBuleVip, isBuleYearVip);
    const membership: PlayerVipInfoData = {
      isBuleVip,
      isBuleYearVip,
      isSuperBuleVip,
      buleVipLevel,
      power,
      // The key is, for example, "22003" for a super member of level 3.
      key: power ? String(1000 * power + buleVipLevel) : '0',
    };
    LoginLogic.PlayerBlueVipInfo = membership;
    if (send) LoginLogic.sendGetBlueVipInfoMsg(membership);
  }

  /**
   * Asks the host page what to open in place of the panel, and opens that address. Returns true if the panel must not
   * open.
   */
  sdkInterceptPanel(panelId: number, activityId: number): boolean {
    const address = addressForActivity(activityId) || askHostPage<string>('getSdkInterceptPanel', panelId);
    if (!address) return false;
    if (address !== OPENS_NOTHING) openAddress(address);
    return true;
  }

  private get device(): { page: boolean; android: boolean; ios: boolean } {
    const device = SysGameConfig.EquipmentPlatform;
    return {
      page: device === EquipmentPlatformType.PC,
      android: device === EquipmentPlatformType.android,
      ios: device === EquipmentPlatformType.ios,
    };
  }

  private get legion(): { id: number; name: string; level: number; job: number; leader: string } {
    const legion = ManageBasis.classes.LegionData.inst;
    return {
      id: legion.legionID,
      name: legion.legionName,
      level: legion.legionLevel,
      job: legion.ownJob,
      leader: legion.LeaderName,
    };
  }

  /** Marks the player as logged out. Returns false if he had not logged in through a distribution channel. */
  private endChannelLogin(): boolean {
    if (!QF_SdkProcess.isLogin || GameConfig.isUseSdk !== 1) return false;
    QF_SdkProcess.isLogin = false;
    return true;
  }

  /**
   * Stores the app's version. If an app store reviews this version, the client hides what the store must not see; what
   * that is depends on the store.
   */
  private detectStoreReview(version: string, platform: string): void {
    SysGameConfig.ApkVersion = version;
    const isInReview = version && version === String(hostPage.reviewVersion);
    if (!isInReview) return;
    if (platform === PlatformType.Tavo_Ios) GameConfig.iosVerify = true;
    else if (BRELIN_PLATFORMS.includes(String(hostPage.testchannel))) GameConfig.andVerify = true;
    else GameConfig.iosVerifyOther = true;
  }

  private setPhoneBound(bound: boolean): void {
    this.bIsBindPhone = bound;
    GameEventManager.event(GameEventType.EVENT_BINDPHONE_STATE);
  }

  /**
   * Sends the player's name, level and head to the host's list of characters, which the server list of the login screen
   * shows.
   */
  private updatePlayerList(record: {
    level: number;
    serverID: number | string;
    serverName: string;
    imgid: string;
    playerName: string;
  }): void {
    if (!hostPage.playerUrl) return;
    const entry = {
      loginname: this.passport,
      platform: hostPage.mainTestChannel || this.platform,
      level: record.level,
      serverid: record.serverID,
      servername: record.serverName,
      imgid: record.imgid,
      rolename: record.playerName.length <= LONGEST_LISTED_NAME ? record.playerName : '',
    };
    const query = Object.entries(entry)
      .map(([key, value]) => `&${key}=${encodeURIComponent(value)}`)
      .join('');
    // The reply does not matter: the next report sends the data again.
    const ignoreReply = () => {};
    getJson(
      `${hostPage.playerUrl}&type=update${query}`,
      Callback.of(null, ignoreReply),
      Callback.of(null, ignoreReply),
    );
  }
}

/** The address that the host page opens in place of an activity, if any. `activityId` is 0 for panels without one. */
function addressForActivity(activityId: number): string | undefined {
  const defineId = activityId ? ManageBasis.ActivityLogic?.getData(activityId)?.temActivityDefine?.id : undefined;
  if (defineId === undefined) return undefined;
  return askHostPage<string>('getSdkInterceptPanelMain', defineId, { playerUid: ManageBasis.CharData.playerUid });
}

/** Keeps a strip of this width free of windows on the side of the notch. The other side needs none. */
function keepFree(side: string, width: number): void {
  const isLeft = Number(side) === LEFT;
  SysGameConfig.NotchLeft = isLeft ? width : 0;
  SysGameConfig.NotchRight = isLeft ? 0 : width;
}

/** Parses the corners of the notch, "x1,y1,x2,y2". Returns null for any other text. */
function readNotch(text: string | undefined): { rightEdge: number; width: number; isSmall: boolean } | null {
  const numbers = (text ?? '').split(',');
  if (numbers.length !== 4) return null;
  const [x1, y1, x2, y2] = numbers.map(Number);
  const width = Math.abs(x2 - x1);
  const height = Math.abs(y2 - y1);
  return { rightEdge: x2, width, isSmall: width < SysGameConfig.NotchIgnore && height < SysGameConfig.NotchIgnore };
}

/** Reads "account||token||channel||platform||parameters||certificate||app version". The last parts may be missing. */
function readAccount(text: string): { account: PlayerLoginData; channel: string; appVersion?: string } {
  const [passport = '', token = '', channelName = '', platform = '0', param = '', cert = '', appVersion] =
    text.split('||');
  // The app of Brelin sends the name of the channel instead of its number.
  const isBrelin = platform === PlatformType.Brelin_Android;
  const channel = isBrelin ? brelinChannel(channelName) : channelName;
  const account = new PlayerLoginData(passport, token, platform);
  account.channelId = Number(channel) || 0;
  account.otherParam = isBrelin ? BRELIN_PARAM : param;
  account.cert = cert || '0';
  return { account, channel, appVersion };
}

/** Returns the channel's number by the name that the Brelin app sends. Unknown names count as the platform itself. */
function brelinChannel(name: string): string {
  return Object.hasOwn(BRELIN_CHANNELS, name) ? BRELIN_CHANNELS[name] : PlatformType.Brelin_Android;
}

function membershipOf(isMember: boolean, isSuper: boolean, isYearly: boolean): Membership {
  if (isSuper) return isYearly ? Membership.SUPER_YEARLY : Membership.SUPER;
  if (!isMember) return Membership.NONE;
  return isYearly ? Membership.YEARLY : Membership.NORMAL;
}
