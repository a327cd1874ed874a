import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Platform } from '../core/Platform';
import { PlatformType } from '../core/PlatformType';
import { RechargeTab } from '../core/RechargeTab';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { LoginLogic } from '../net/LoginLogic';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { BonusLists } from './BonusLists';
import { CharData } from './CharData';
import type { PlayerHeadData } from './PlayerHeadData';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { PlayerHeadLogic } from './PlayerHeadLogic';
import { PlayerSettings } from './PlayerSettings';

const { API } = Proto;
const CHANGE_HEAD_TEXT = 105149;
const GIFT_CODE_TEXT = 105156;
const DELETE_ACCOUNT_TEXT = 105782;
const MAP_OPENS_TEXT = 802145;
const NO_VIP_TEXT = 1011003;
const ACCOUNT_TEXTS_TEXT = 110306;
const RECHARGES = 4;
const RECHARGE_COUNT = 'PLAYER_RECHARGE_NUM';
const BRELIN_CHANNELS: unknown[] = [
  PlatformType.Brelin_Android,
  PlatformType.Brelin_MV_Android1,
  PlatformType.Brelin_MV_Android2,
];
const ACCOUNT_DELETION_PLATFORMS: unknown[] = [Platform.BRELIN, Platform.BRELIN_MV1, Platform.BRELIN_MV2];
/** Buttons of the legal documents. The position of a button is the page that it opens. */
const DOCUMENTS = ['btn_privacy', 'btn_register', 'btn_child', 'btn_3sharelist'] as const;

/** The player's profile, with his settings and bonuses. */
export class PlayerHead extends QF_Window<'PlayerHead/PlayerHead'> {
  private readonly settings = new PlayerSettings(this.view);
  private readonly bonuses = new BonusLists(this.view);

  constructor() {
    super('PlayerHead/PlayerHead');
    const { view } = this;
    const button = (
      name: 'head_change' | 'cdkey_change' | 'relogin' | 'btn_delete',
      text: TextId,
      press: () => void,
    ) => {
      const one = view.getChild(name);
      one.title = TemplateReader.getLanguageById(text);
      one.onClick(this, press);
    };
    button('head_change', CHANGE_HEAD_TEXT, () => openPanel(PanelManageIdx.PLAYER_HEAD_SELECT));
    button('cdkey_change', GIFT_CODE_TEXT, () => openPanel(PanelManageIdx.PLAYER_CDK));
    button('relogin', Text.LOG_IN_AGAIN, LoginLogic.signOut);
    button('btn_delete', DELETE_ACCOUNT_TEXT, () => ManageBasis.SdkProcess.DeleteAccount());
    view.getChild('cdkey_change').visible = !GameConfig.iosVerify && !GameConfig.iosVerifyOther;
    view.getChild('btn_changename').onClick(this, this.onClickChangeName);
    view.getChild('btn_changeFrame').onClick(this, () => openPanel(PanelManageIdx.PLAYER_HERO_FRAME));
    view.getChild('btn_service').onClick(this, () => openPanel(PanelManageIdx.CUSTOMER_SERVICE));
    view.getChild('com_VIP').onClick(this, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP }));
    DOCUMENTS.forEach((name, tab) =>
      view.getChild(name).onClick(this, () => openPanel(PanelManageIdx.COMMON_USER_AGREEMENT, { tab })),
    );
    view.getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_DAI_BI);
    view.getChild('com_content').getController('c_state').on('change', this, this.onContentChanged);
  }

  override onDisplay(record: PlayerHeadData | null = null): boolean {
    super.onDisplay(record);
    PlayerHeadLogic.sendSysConfigurationReq();
    this.init(record);
    this.onContentChanged();
    const listen = (method: () => void, ...types: GameEventType[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method));
    listen(
      this.showPlayer,
      GameEventType.PLAYER_HEAD_UPDATE,
      GameEventType.PLAYER_NAME_CHANGE_SUCCESS,
      GameEventType.PLAYER_ATTR_UPDATE,
    );
    listen(this.updateHeadFrame, GameEventType.PLAYER_HEAD_FRAME_UPDATE);
    for (const code of [API.ProtoServer_SystemConfigurationReq, API.ProtoServer_SetSystemConfigurationReq])
      GameEventManager.onMsg(code, this, this.refreshSet);
    GameEventManager.onMsg(API.ProtoBuff_BuffGetItemBuffsReq, this, this.bonuses.showBuffs.bind(this.bonuses));
    this.view.getChild('btn_changename').visible = !CharData.isDisableTextFun();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.bonuses.stop();
  }

  init(record: PlayerHeadData | null): void {
    const { view } = this;
    if (!record?.isBack()) view.setPage('PlayerHead', record?.tab ?? 0);
    const mapLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.RMAP);
    view.setPage('c_open', CharData.lv >= mapLevel || mapLevel > SysGameConfig.HERO_LV_MAX ? 0 : 1);
    view.getChild('text_tips').text = TemplateReader.getLanguageById2(MAP_OPENS_TEXT, mapLevel);
    this.showPlayer();
    this.bonuses.show();
    this.refreshSet();
    view.getChild('btn_service').visible = !!hostPage.vipkefu;
    view.setPage('c_delete', ACCOUNT_DELETION_PLATFORMS.includes(SysGameConfig.Platform));
    if (hostPage.showIpAdd) {
      view.setPage('c_ipShow', 1);
      view.getChild('text_ip').text = TemplateReader.getLanguageById2(
        Text.LAST_LOGIN,
        hostPage.lastDayLoginAdd || TemplateReader.getLanguageById(Text.UNKNOWN_PLACE),
      );
    }
    view.setPage(
      'c_channel',
      BRELIN_CHANNELS.includes(String(hostPage.testchannel)) ? (GameConfig.andVerify ? 2 : 1) : 0,
    );
  }

  refreshSet(): void {
    this.settings.refreshSet();
  }

  private showPlayer(): void {
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('head_icon'), null, CharData.getHeadId);
    this.updateHeadFrame();
    view.getChild('txt_id').text = TemplateReader.getLanguageById2(
      SysGameConfig.editions ? 1011007 : 1011006,
      CharData.playerUid,
    );
    view.getChild('text_name').text = CharData.charName;
    view.getChild('total_power').getChild('text_power').text = ComFunConfig.frameValue2(CharData.getTotalPower());
    view.getChild('text_lv').text = `Lv.${CharData.lv}`;
    this.showExperience();
    this.showLegion();
    this.showVip();
    this.belongingsChanged();
    view.getChild('Ctrl3').visible = CharData.lv >= numberSetting(Setting.BONUSES_FROM_LEVEL);
    view.getChild('Ctrl4').visible = CharData.lv >= numberSetting(Setting.CTRL4_FROM_LEVEL);
  }

  protected override belongingsChanged(): void {
    const tokens = CharData.getResValue(GameDataConfig.RESOURCE_ID_DAI_BI);
    this.view.getChild('text_num').text = ComFunConfig.frameValue(tokens);
  }

  private showExperience(): void {
    const bar = this.view.getChild('bar_exp');
    const most = SysGameConfig.HERO_LV_MAX;
    const next = TemplateReader.getTemplateById('UserLv', Math.min(CharData.lv + 1, most));
    if (next) bar.max = next.exp;
    const done = CharData.lv >= most;
    bar.value = done ? bar.max : CharData.exp;
    bar.getChild('text_barNum').text = done ? TemplateReader.getLanguageById(Text.MAX) : `${CharData.exp}/${bar.max}`;
  }

  private showLegion(): void {
    const legion = this.view.getChild('com_legion');
    const joined = LegionData.isHaveLegion() && FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION);
    legion.setPage('c_active', joined ? 0 : 1);
    legion.getChild('text_warn').text = TemplateReader.getLanguageById(Text.NO_LEGION);
    if (!joined) return;
    const own = LegionData.getLegionSimpleInfo(LegionData.inst.legionID);
    if (!own) return;
    LegionLogic.updateLeginFlag(legion.getChild('com_flag'), own.strFlagInfo);
    legion.getChild('text_name').text = LegionLogic.formatLegionFlagName(own.strName, own.strIconName);
  }

  private showVip(): void {
    const vip = this.view.getChild('com_VIP');
    const open = FunctionManage.inst.IsOpen(FunctionManageIdx.RECHARGE_AND_VIP) && !SysGameConfig.NOSHOWPAYFLAG;
    vip.visible = !SysGameConfig.NOSHOWPAYFLAG;
    vip.touchable = open;
    vip.setPage('c_active', open ? 0 : 1);
    vip.getChild('text_name').text = TemplateReader.getLanguageById2(Text.VIP_LEVEL, CharData.vipLv);
    vip.getChild('text_warn').text = TemplateReader.getLanguageById(NO_VIP_TEXT);
  }

  updateHeadFrame(): void {
    const { view } = this;
    const { inst } = PlayerHeadFrameLogic;
    PlayerHeadFrameLogic.updateHead(view.getChild('com_head'));
    view.setPage('c_nohave', inst.m_nCurID ? 0 : 1);
    view.getChild('btn_changeFrame').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.HEAD_FRAME);
    view.getChild('btn_changeFrame').showRedPoint(inst.isShowRedDot());
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_frame'), inst.m_nCurID);
  }

  onClickChangeName(): void {
    const itemID = GameDataConfig.RESOURCE_ID_CHANGE_NAME;
    if (CharData.getResValue(itemID) > 0) openPanel(PanelManageIdx.GUIDE_INPUT_NAME);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: 1 });
  }

  onContentChanged(): void {
    const content = this.view.getChild('com_content');
    const page = content.getController('c_state').selectedIndex;
    if (!page) return;
    const key = page === RECHARGES ? RECHARGE_COUNT : LoginLogic.PLAYER_LOGIN_NUM;
    content.getChild('text_content3').text = TemplateReader.getLanguageById2(
      (ACCOUNT_TEXTS_TEXT + page) as TextId,
      GameLocalStorage.getItem(key) ?? '0',
    );
  }
}
