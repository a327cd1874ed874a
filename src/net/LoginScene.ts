import { Text, type TextId } from '../core/texts';
import { ClientVersion } from '../core/ClientVersion';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { ResConfig } from '../core/ResConfig';
import { SceneMusicType } from '../core/SceneMusicType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { loader, type LoadItem } from '../engine/Loader';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { storage } from '../engine/Storage';
import { textures } from '../engine/Textures';
import { timer } from '../engine/Timers';
import { closesKeyboardOnly } from '../engine/ui/endsWriting';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { root } from '../engine/ui/UiRoot';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { MessageBox } from '../ui/widgets/MessageBox';
import { TextPrompt } from '../ui/widgets/TextPrompt';
import { AccountForm } from './AccountForm';
import { LoginLogic } from './LoginLogic';
import { currentNotices, type Notice, NoticeWindow } from './NoticeWindow';
import { MAINTENANCE, type ServerEntry } from './ServerEntry';
import { groupServers, REVIEW_SERVER, type ServerGroup, suggestServer, visibleServers } from './serverGroups';
import { ServerListWindow } from './ServerListWindow';
import { MessageBoxKind } from '../core/MessageBoxKind';

const PACKAGE = 'res/fg/NewLogin.fui';
const ATLAS = 'res/fg/NewLogin_atlas0.png';
const VIEW_CHANNEL = 0;
const VIEW_FORM = 1;
const VIEW_SERVER = 2;
/** Refusals after which the player can correct the form: wrong password, unknown account. */
const FORM_REFUSALS: readonly number[] = [4, Text.NO_SUCH_ACCOUNT, Text.NOT_ON_THIS_SERVER];
/** Longest time in seconds that `showServerName` waits for the list of servers where the account has played. */
const SECONDS_FOR_RECENT_SERVERS = 500;

const BRELIN: readonly string[] = [
  PlatformType.Brelin_Android,
  PlatformType.Brelin_MV_Android1,
  PlatformType.Brelin_MV_Android2,
];
/** Distribution channels (platforms that offer the game) that show their user agreement outside the game. */
const CHANNELS_WITH_AGREEMENT: readonly string[] = [
  PlatformType.Feyra_Android,
  PlatformType.Dunsel_Android,
  PlatformType.Dunsel_Android_KRPD,
  PlatformType.Corvak_Android,
];
const CHANNEL_LOOKS: Record<string, number> = {
  [PlatformType.Feyra_Android]: 2,
  [PlatformType.Tavo_Android_New]: 1,
  [PlatformType.Dunsel_Android]: 3,
  [PlatformType.Dunsel_Android_KRPD]: 4,
  [PlatformType.Corvak_Android]: 5,
  [PlatformType.Brelin_Android]: 6,
};

/** The login screen: account, server, notices and user agreement. */
export class LoginScene extends SceneBasis {
  static readonly IMG_BG = 'res/bg/LoginBG/bg.jpg';
  static readonly IMG_LOGO = 'res/bg/LoginBG/logo.png';
  static readonly PICTURES: LoadItem[] = [LoginScene.IMG_BG, ATLAS, LoginScene.IMG_LOGO].map((url) => ({
    url,
    type: 'image',
  }));

  static noticeList: Notice[] = [];
  static serverGroupArr: ServerGroup[] = [];
  /** Whether the login screen was shown, or skipped by an automatic login. */
  static isOpen = false;
  private static _inst: LoginScene | null = null;

  static get inst(): LoginScene {
    return (LoginScene._inst ??= new LoginScene());
  }

  mainUI: UiOf<'NewLogin/LoginMain'> | null = null;
  private accountForm: AccountForm | null = null;
  serverListUI: ServerListWindow | null = null;
  noticeUI: NoticeWindow | null = null;
  first_login = true;
  notice_show = false;
  private postponedTap: (() => void) | null = null;
  private readsAgreement = false;

  constructor() {
    super();
    LoginScene._inst = this;
  }

  // Entering and leaving the scene

  override SceneEnable(): void {
    super.SceneEnable();
    const { GameSocket, SdkProcess, PanelManage } = ManageBasis;
    if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC && LoginLogic.isInitPlatform) {
      LoginLogic.isInitPlatform = false;
      SdkProcess.platform = '0';
      hostPage.testchannel = '';
    }
    stage.root.addChild(root.node);
    QF_SoundManager.playerMusic(SceneMusicType.LOGIN);
    LoginScene.noticeList = [];
    this.postponedTap = null;
    this.readsAgreement = false;
    askHostPage('requestNotice');
    stage.on('resize', this, this.resize);
    stage.on('keydown', this, this.handleKey);
    GameSocket.disConnect();
    GameSocket.sendCheckObj.clear();
    GameSocket.setToken('');
    LoginLogic.disConnect();
    SdkProcess.Logout();
    PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
    MessageBox.clearAllMessageBox();
    timer.loop(5000, this, this.getServerList);
    GameEventManager.on(GameEventType.LOGIN_SERVERLIST_UPDATA, this, this.ServerListUpData);
    GameEventManager.on(GameEventType.LOGIN_REFUSED, this, this.loginRefused);
    this.loadRes();
    this.ServerListUpData();
  }

  override SceneDisable(): void {
    super.SceneDisable();
    for (const view of [this.accountForm?.registerUI, this.serverListUI?.view, this.noticeUI?.view, this.mainUI])
      view?.dispose();
    this.accountForm = this.serverListUI = this.noticeUI = this.mainUI = null;
    timer.clearAll(this);
    loader.off('error', this, this.loadErr);
    loader.remove(PACKAGE);
    textures.release(ATLAS);
    stage.off('resize', this, this.resize);
    stage.off('keydown', this, this.handleKey);
    GameEventManager.offAllCaller(this);
  }

  override onDestroy(): void {
    super.onDestroy();
    if (LoginScene._inst === this) LoginScene._inst = null;
  }

  resize(): void {
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight) || 0.01;
    for (const view of [this.mainUI, this.serverListUI?.view]) {
      view?.setScale(scale, scale);
      view?.setSize(stage.width / scale, stage.height / scale);
    }
    for (const view of [this.accountForm?.registerUI, this.noticeUI?.view]) {
      view?.setScale(scale, scale);
      view?.setXY((stage.width - view.width * scale) / 2, (stage.height - view.height * scale) / 2);
    }
  }

  loadRes(): void {
    const files: LoadItem[] = [...LoginScene.PICTURES, { url: PACKAGE, type: 'buffer' }];
    const missing = files.filter(({ url }) => !loader.has(url));
    if (!missing.length) {
      this.loadSuc();
      return;
    }
    loader.on('error', this, this.loadErr);
    loader.load(missing, Callback.of(this, this.loadSuc));
  }

  loadErr(url: string): void {
    report(`the login screen lacks ${url}`);
  }

  loadSuc(): void {
    if (this.isDisposed || !this.parent) return;
    loader.off('error', this, this.loadErr);
    if (this.checkAutoLogin()) return;
    this.endLoading();
    this.initUI();
    // Loads the rest of the game two frames later, so that the login screen is drawn first.
    timer.frameOnce(2, this, LoginLogic.loadGame);
    if (typeof hostPage.doLoadMainGame !== 'function') return;
    askHostPage('doLoadMainGame', () => {
      hostPage.hasLoadMain = true;
      const waiting = hostPage.loadMainHandler as (() => void) | undefined;
      hostPage.loadMainHandler = undefined;
      waiting?.();
    });
  }

  private endLoading(): void {
    LoginScene.isOpen = true;
    ManageBasis.SdkProcess.HideSplash();
    askHostPage('hideLoad');
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.GAME_RES_LOADING);
  }

  /** Logs in without the form if the host page provides account and server. */
  checkAutoLogin(): boolean {
    const servers = hostPage.serverList as ServerEntry[] | undefined;
    if (!hostPage.autoSid || !servers?.length) return false;
    const account = askHostPage<string>('getUidAndtoken');
    if (!account) return false;
    LoginLogic.withGame(() => this.loginAs(account, servers));
    return true;
  }

  private loginAs(account: string, servers: ServerEntry[]): void {
    if (this.isDisposed || !this.parent) return;
    this.endLoading();
    this.ServerListUpData();
    const server = servers.find(({ id }) => String(id) === String(hostPage.autoSid));
    if (server) {
      LoginLogic.selectServer = server;
      ManageBasis.SdkProcess.loginSuccess(account);
      const logsInAgain = !LoginLogic.wasLoggedOutElsewhere;
      if (logsInAgain) this.doLogin();
      if (!logsInAgain || server.status === MAINTENANCE) this.showMainScreen();
    } else {
      this.initUI();
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        title: TemplateReader.getLanguageById(Text.WARNING),
        content: TemplateReader.getLanguageById(105770),
      });
    }
  }

  /** Shows the login screen after an automatic login has failed. */
  private showMainScreen(): void {
    if (this.mainUI) return;
    this.initUI();
    this.accountLoginSuc();
  }

  // Main screen, login of the account and start of the game

  initUI(): void {
    if (!UiPackage.get('NewLogin')) UiPackage.add(loader.get(PACKAGE));
    const view = this.mainUI ?? this.makeMain();
    if (!view) return;
    view.getChild('lod_bg').url = LoginScene.IMG_BG;
    view.getChild('img_logo').url = LoginScene.IMG_LOGO;
    view.getChild('img_grey').visible = false;
    view.getChild('text_PlaceInfo').text = askHostPage<string>('getSdkPlaceInfo') || '';
    view.getChild('btn_call').visible = false;
    // `showChannel` hides the agreement's check box and `accountLoginSuc` shows it. `onSdkLogin` may call
    // `accountLoginSuc` at once, so `showChannel` must run before it.
    this.showChannel(view);
    if (GameConfig.isUseSdk === 0) {
      view.setPage('c_type', VIEW_FORM);
      this.accountForm?.fill();
    } else {
      view.setPage('c_type', VIEW_CHANNEL);
      this.onSdkLogin();
    }
    this.resize();
    SysGameConfig.GUIDE_ONGOING = false;
    for (const panel of [PanelManageIdx.GUIDE_DIALOG_MASK, PanelManageIdx.GUIDE_DIALOG_TALK]) {
      if (ManageBasis.PanelManage.IsPanelShow(panel)) ManageBasis.PanelManage.hidePanel(panel);
    }
    view.getChild('text_version').text = `Ver.${ClientVersion.buildVersionClient}.${ResConfig.CURR_VERSION}`;
  }

  /** Called once the account is known: shows the choice of a server. */
  accountLoginSuc(): void {
    timer.clear(this, this.disSdkLogin);
    if (!hostPage.serverList) {
      report('the list of servers is not there yet');
      this.getServerList();
      timer.once(200, this, this.accountLoginSuc);
      return;
    }
    this.mainUI?.setPage('c_type', VIEW_SERVER);
    this.ServerListUpData();
    const channel = String(hostPage.testchannel);
    if (BRELIN.includes(channel)) {
      for (const name of ['text_protocol', 'btn_check'] as const)
        if (this.mainUI) this.mainUI.getChild(name).visible = true;
      hostPage.noticeUrl = `${String(hostPage.noticeUrl ?? '').split('platformnote_')[0]}platformnote_${ManageBasis.SdkProcess.channel}.txt`;
      hostPage.notice = null;
      askHostPage('requestNotice');
    }
    this.checkNoticeList();
    if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) this.offerAgreement(channel);
    this.runPostponedTap();
  }

  /**
   * Stores a tap that came before account and server are known; `runPostponedTap` repeats it later. If no account is
   * logging in, the tap is ignored.
   */
  private postponeTap(tap: (() => void) | null): void {
    const isComing = !!(LoginLogic.nextAccount || LoginLogic.PlayerLoginInfo);
    this.postponedTap = isComing ? tap : null;
    if (this.mainUI) this.mainUI.getChild('text_wait').visible = !!this.postponedTap;
  }

  private runPostponedTap(): void {
    const { postponedTap: earlyTap } = this;
    if (!earlyTap || this.readsAgreement) return;
    this.postponeTap(null);
    earlyTap.call(this);
  }

  onSdkLogin(): void {
    timer.clear(this, this.disSdkLogin);
    if (this.mainUI) this.mainUI.getChild('btn_start').visible = false;
    timer.once(4000, this, this.disSdkLogin);
    ManageBasis.SdkProcess.Login();
  }

  /**
   * Shows `btn_start`, which starts the login of the distribution channel again. Called if the login takes longer than
   * four seconds, and when the player changes the account.
   */
  disSdkLogin(): void {
    if (this.mainUI) this.mainUI.getChild('btn_start').visible = true;
  }

  osSdkSwitchAcc(): void {
    LoginLogic.PlayerLoginInfo = LoginLogic.nextAccount = null;
    timer.clear(this, this.accountLoginSuc);
    this.postponeTap(null);
    const channel = String(hostPage.testchannel);
    const { SdkProcess } = ManageBasis;
    if (BRELIN.includes(channel) || channel === PlatformType.Dunsel_Android) SdkProcess.Logout();
    if (channel === PlatformType.Dunsel_Android) SdkProcess.Login();
    this.mainUI?.setPage('c_type', GameConfig.isUseSdk === 0 ? VIEW_FORM : VIEW_CHANNEL);
    this.disSdkLogin();
  }

  onSdkCleanPri(): void {
    ManageBasis.SdkProcess.JsCommon('cleanPri', {});
  }

  onGoLogin(): void {
    const view = this.mainUI;
    if (!view) return;
    if (!LoginLogic.PlayerLoginInfo || !LoginLogic.selectServer) {
      this.postponeTap(this.onGoLogin);
      return;
    }
    if (BRELIN.includes(String(hostPage.testchannel)) && !view.getChild('btn_check').selected) {
      this.showTipsUI();
      return;
    }
    this.disableBriefly(view.getChild('btn_goin'));
    if (typeof hostPage.doLoadMainGame === 'function' && !hostPage.hasLoadMain)
      hostPage.loadMainHandler = () => this.doLogin();
    else this.doLogin();
  }

  /** Enter clicks `btn_goin` if the player could tap it now, so not while a window covers it. */
  private handleKey({ key, repeat }: KeyboardEvent): void {
    // The Enter that submits the login form arrives here too: its text field still has the focus.
    if (key !== 'Enter' || repeat || stage.keyboardFocus || !this.mainUI) return;
    const button = this.mainUI.getChild('btn_goin');
    const { x, y } = button.localToStage(button.width / 2, button.height / 2);
    if (stage.input.hitPath(x, y).includes(button.node)) button.fireClick();
  }

  /**
   * Called when the server has refused a login. Closes the connection, and shows the form again if the player can
   * correct it.
   */
  loginRefused(reason: number): void {
    ManageBasis.GameSocket.disConnect();
    this.showMainScreen();
    const view = this.mainUI;
    if (!view || GameConfig.isUseSdk !== 0 || !FORM_REFUSALS.includes(reason)) return;
    view.setPage('c_type', VIEW_FORM);
    // The form itself shows the error. The `TextPrompt` message would cover the name field and soon disappear.
    TextPrompt.HideAll();
    view.getChild('text_next').text = TemplateReader.getLanguageById(reason as TextId);
  }

  doLogin(): void {
    this.first_login = false;
    LoginLogic.wasLoggedOutElsewhere = false;
    LoginLogic.sendLoginMsg();
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.ENTER_GAMESTART);
    const server = LoginLogic.selectServer;
    hostPage.errorReports?.setTag('build_version', ClientVersion.buildVersion);
    hostPage.errorReports?.setTag('server_name', `${server?.ip}:${server?.port}`);
  }

  onClickBG(): void {
    this.accountForm?.onClickCloseRegisterUI();
    this.onClickCloseNotice();
  }

  // User agreement

  /** Opens the user agreement. Closing it accepts the agreement. */
  showTipsUI(notices = false, tab = 0): void {
    this.readsAgreement = true;
    openPanel(PanelManageIdx.COMMON_USER_AGREEMENT, {
      tab,
      cHandler: Callback.of(this, this.tipsUIHideShowNotice, [notices]),
    });
  }

  showTipsUIDes(page: string): void {
    this.showTipsUI(false, Number(page) || 0);
  }

  tipsUIHideShowNotice(notices: boolean): void {
    if (this.mainUI) this.mainUI.getChild('btn_check').selected = true;
    this.readsAgreement = false;
    if (notices) this.onClickNotice();
    this.runPostponedTap();
  }

  // Server list and selected server

  /** Requests a new server list from the host page. */
  getServerList(): void {
    askHostPage('requestSrvList');
    LoginLogic.updateCheckFlag = true;
  }

  ServerListUpData(): void {
    const all = hostPage.serverList as ServerEntry[] | undefined;
    if (!all) return;
    LoginLogic.serverList = visibleServers(all, {
      review: this.inReview,
      audit: hostPage.isAudit && hostPage.auditSid ? hostPage.auditSid : undefined,
      tester: LoginLogic.isWhitelist(),
    });
    // Show no servers before the account is known, because some servers are visible only to testers.
    if (!LoginLogic.PlayerLoginInfo) return;
    LoginScene.serverGroupArr = groupServers(
      LoginLogic.serverList,
      hostPage.servertag,
      TemplateReader.getLanguageById(105722),
    );
    this.showServerName();
    this.serverListUI?.update(LoginScene.serverGroupArr);
  }

  /**
   * Selects a server if the player has not selected one: the server that the account used last, otherwise a recommended
   * one. Shows the server's name.
   */
  showServerName(): void {
    const servers = LoginLogic.serverList;
    const account = LoginLogic.PlayerLoginInfo;
    if (!servers?.length || !account) return;
    const byId = (id: unknown) => servers.find((server) => Number(server.id) === Number(id)) ?? null;
    const chosen = LoginLogic.selectServer;
    // Replaces the selected server by its entry in the new list, because its status may have changed.
    LoginLogic.selectServer = this.inReview ? byId(REVIEW_SERVER) : chosen && (byId(chosen.id) ?? chosen);
    LoginLogic.selectServer ??=
      byId(storage.getText(`${LoginLogic.GAME_STORAGE_SERVAR_ID}:${account.passport}`) || -1) ??
      byId(LoginLogic.getRecentLoginServer());
    timer.clear(this, this.showServerName);
    if (!LoginLogic.selectServer) {
      const asking =
        LoginLogic.getPlayerInfoRequest &&
        TimeUtil.curTimeStamp - LoginLogic.getPlayerInfoTime <= SECONDS_FOR_RECENT_SERVERS;
      if (asking) {
        timer.once(100, this, this.showServerName);
        return;
      }
      LoginLogic.selectServer = suggestServer(servers, hostPage.referArr ?? [], Math.random);
    }
    if (!LoginLogic.selectServer) report('no server can be chosen');
    this.mainUI?.setPage('c_load', 0);
    this.selectServerRefresh();
    timer.callLater(this, this.runPostponedTap);
  }

  selectServerRefresh(): void {
    const server = LoginLogic.selectServer;
    if (!this.mainUI || !server) return;
    this.mainUI.getChild('text_server_name').text = server.name;
    this.mainUI.setPage('c_server', server.status - 1);
    const opens = server.stime ?? 0;
    this.mainUI.getChild('text_openTime').text =
      opens > Math.ceil(TimeUtil.curTimeStamp)
        ? TemplateReader.getLanguageById2(105781, TimeUtil.getDateTimeStr(opens, TimeUtil.ymd_hm))
        : '';
  }

  onClickServerList(): void {
    if (this.inReview) return;
    if (LoginLogic.PlayerLoginInfo) this.initServerListUI();
    else this.postponeTap(this.onClickServerList);
  }

  initServerListUI(): void {
    if (!this.serverListUI) {
      const view = this.show('ServerList') as UiOf<'NewLogin/ServerList'> | null;
      if (!view) return;
      this.serverListUI = new ServerListWindow(
        view,
        LoginScene.IMG_BG,
        (server) => this.onClickServer(server),
        () => this.onClickCloseServer(),
      );
    }
    this.serverListUI.open(LoginScene.serverGroupArr);
    this.showMask();
    GameConfig.opserview = 1;
  }

  onClickServer(server: ServerEntry): void {
    if (LoginLogic.selectServer && LoginLogic.selectServer !== server) ManageBasis.GameSocket.disConnect();
    LoginLogic.selectServer = server;
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.SELECT_SERVER);
    this.selectServerRefresh();
    this.onClickCloseServer();
  }

  onClickCloseServer(): void {
    if (this.serverListUI) this.serverListUI.view.visible = false;
    if (this.mainUI) this.mainUI.getChild('img_grey').visible = false;
  }

  // Notices of the host page

  checkNoticeList(): void {
    const all = hostPage.notice as Notice[] | null | undefined;
    if (!all) {
      timer.once(200, this, this.checkNoticeList);
      return;
    }
    timer.clear(this, this.checkNoticeList);
    LoginScene.noticeList = currentNotices(all, Math.ceil(TimeUtil.curTimeStamp));
    if (this.mainUI) this.mainUI.getChild('btn_call').visible = LoginScene.noticeList.length > 0;
    if (this.notice_show) return;
    this.onClickNotice();
    this.notice_show = true;
  }

  onClickNotice(): void {
    this.initServerNoticeUI();
  }

  initServerNoticeUI(): void {
    if (!LoginScene.noticeList.length) return;
    if (!this.noticeUI) {
      const view = this.show('Notice') as UiOf<'NewLogin/Notice'> | null;
      if (!view) return;
      this.noticeUI = new NoticeWindow(view, () => this.onClickBG());
    }
    this.noticeUI.open(LoginScene.noticeList);
    this.showMask();
  }

  onClickCloseNotice(): void {
    if (this.noticeUI) this.noticeUI.view.visible = false;
  }

  private get inReview(): boolean {
    return GameConfig.iosVerify || GameConfig.andVerify;
  }

  private makeMain(): UiOf<'NewLogin/LoginMain'> | null {
    const view = this.show('LoginMain') as UiOf<'NewLogin/LoginMain'> | null;
    if (!view) return null;
    this.mainUI = view;
    this.accountForm = new AccountForm(view, () => view.setPage('c_type', VIEW_SERVER), this);
    view.getChild('img_grey').onClick(this, () => closesKeyboardOnly() || this.onClickBG());
    view.getChild('btn_start').onClick(this, this.onSdkLogin);
    view.getChild('btn_change').onClick(this, this.osSdkSwitchAcc);
    view.getChild('btn_clean').onClick(this, this.onSdkCleanPri);
    view.getChild('btn_detail').onClick(this, this.onClickServerList);
    view.getChild('btn_goin').onClick(this, this.onGoLogin);
    view.getChild('btn_check').onClick(this, this.showTipsUI, [false]);
    view.getChild('btn_call').onClick(this, this.onClickNotice);
    GameEventManager.on(GameEventType.LOGIN_ACCOUNT_LOGIN_SUC, this, this.accountLoginSuc);
    return view;
  }

  show(name: string): UiComponent | null {
    const view = UiPackage.create('NewLogin', name) as UiComponent | null;
    return view && this.addChild(view);
  }

  /** Shows the dark layer behind the window that has just opened. */
  showMask(): void {
    if (this.mainUI) this.mainUI.getChild('img_grey').visible = true;
    this.resize();
  }

  private offerAgreement(channel: string): void {
    if (BRELIN.includes(channel)) {
      if (this.first_login && this.mainUI) this.mainUI.getChild('btn_check').selected = false;
    } else if (storage.getText(LoginLogic.GAME_SHOW_USER_AGREEMENT) !== '1') {
      if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.ios && !CHANNELS_WITH_AGREEMENT.includes(channel))
        this.showTipsUI(true);
    }
    storage.setText(LoginLogic.GAME_SHOW_USER_AGREEMENT, '1');
  }

  private showChannel(view: UiOf<'NewLogin/LoginMain'>): void {
    const { platform } = ManageBasis.SdkProcess;
    if (platform === PlatformType.Tavo_Ios) view.setPage('c_title', 0);
    if (platform === PlatformType.Tavo_Android_New) view.setPage('c_title', 1);
    const channel = String(hostPage.testchannel);
    if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios) {
      view.setPage('c_channel', channel === PlatformType.Dunsel_Ios ? 3 : 2);
      return;
    }
    const noAgreement = hostPage.guaurl1 === 'noShow' || hostPage.guaurl2 === 'noShow';
    view.setPage('c_channel', CHANNEL_LOOKS[channel] ?? (noAgreement ? 2 : 0));
    if (channel === PlatformType.Dunsel_Android) view.getChild('btn_change').visible = false;
    if (channel === PlatformType.Corvak_Android) view.getChild('img_logo').visible = false;
    if (channel !== PlatformType.Brelin_Android) return;
    const sentence = view.getChild('text_protocol');
    const check = view.getChild('btn_check');
    sentence.text = TemplateReader.getLanguageById(105788);
    sentence.on('link', this, this.showTipsUIDes);
    check.getChild('text_read').text = '';
    check.selected = sentence.visible = check.visible = false;
  }

  /** Disables the button for two seconds, so that a second tap does not log in twice. */
  private disableBriefly(button: UiObject): void {
    button.enabled = false;
    timer.once(2000, this, () => {
      if (!button.isDisposed) button.enabled = true;
    });
  }
}
