import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Platform } from '../core/Platform';
import { RechargeTab } from '../core/RechargeTab';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { ownHeroHalo } from '../hero/heroes/ownHeroHalo';
import { LoginLogic } from '../net/LoginLogic';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ItemBuffList } from './ItemBuffList';
import { LastingBonusList } from './LastingBonusList';
import { CharData } from './CharData';
import type { PlayerHeadData } from './PlayerHeadData';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { PlayerSettings } from './PlayerSettings';
import { ServerConfiguration } from './ServerConfiguration';
import { publisher } from './publisher';
import { showExperience, showLegion, showVip, showCount } from './profileBlocks';

const { API } = Proto;
const CHANGE_HEAD_TEXT = 105149;
const GIFT_CODE_TEXT = 105156;
const DELETE_ACCOUNT_TEXT = 105782;
const MAP_OPENS_TEXT = 802145;
const UID_TEXT = 1011006;
const UID_IN_EDITION_TEXT = 1011007;
const ACCOUNT_DELETION_PLATFORMS: unknown[] = [Platform.BRELIN, Platform.BRELIN_MV1, Platform.BRELIN_MV2];
/** Buttons of the legal documents. The position of a button is the page that it opens. */
const DOCUMENTS = ['btn_privacy', 'btn_register', 'btn_child', 'btn_3sharelist'] as const;

/**
 * The player's profile, with his settings and bonuses. `showPlayer` draws the profile again after each change. The
 * other pages are drawn by `PlayerSettings`, `LastingBonusList` and `ItemBuffList`.
 */
export class PlayerHead extends QF_Window<'PlayerHead/PlayerHead'> {
  private readonly settings = new PlayerSettings(this.view);
  private readonly lastingBonuses = new LastingBonusList(this.view);
  private readonly itemBuffs = new ItemBuffList(this.view);

  constructor() {
    super('PlayerHead/PlayerHead');
    const { view } = this;
    const setupButton = (
      name: 'head_change' | 'cdkey_change' | 'relogin' | 'btn_delete',
      text: TextId,
      press: () => void,
    ) => {
      const button = view.getChild(name);
      button.title = TemplateReader.getLanguageById(text);
      button.onClick(this, press);
    };

    setupButton('head_change', CHANGE_HEAD_TEXT, () => openPanel(PanelManageIdx.PLAYER_HEAD_SELECT));
    setupButton('cdkey_change', GIFT_CODE_TEXT, () => openPanel(PanelManageIdx.PLAYER_CDK));
    setupButton('relogin', Text.LOG_IN_AGAIN, LoginLogic.signOut);
    setupButton('btn_delete', DELETE_ACCOUNT_TEXT, () => ManageBasis.SdkProcess.DeleteAccount());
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

  /** Shows the profile and keeps it up to date while the window is open. */
  override onDisplay(record: PlayerHeadData | null = null): boolean {
    super.onDisplay(record);
    ServerConfiguration.sendSysConfigurationReq();
    this.init(record);
    this.onContentChanged();
    for (const type of [
      GameEventType.PLAYER_HEAD_UPDATE,
      GameEventType.PLAYER_NAME_CHANGE_SUCCESS,
      GameEventType.PLAYER_ATTR_UPDATE,
    ])
      GameEventManager.on(type, this, this.showPlayer);
    GameEventManager.on(GameEventType.PLAYER_HEAD_FRAME_UPDATE, this, this.updateHeadFrame);
    for (const code of [API.ProtoServer_SystemConfigurationReq, API.ProtoServer_SetSystemConfigurationReq])
      GameEventManager.onMsg(code, this, this.refreshSet);
    GameEventManager.onMsg(API.ProtoBuff_BuffGetItemBuffsReq, this, () => this.itemBuffs.show());
    this.view.getChild('btn_changename').visible = !CharData.isDisableTextFun();
    return true;
  }

  /** Fills all pages: the player, his settings and his bonuses. */
  init(record: PlayerHeadData | null): void {
    const { view } = this;
    // When the player comes back to the window, the last page stays open.
    if (!record?.isBack()) view.setPage('PlayerHead', record?.tab ?? 0);

    // At which level the field map opens. A level above the highest one means that it never opens.
    const mapLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.RMAP);
    const opensLater = CharData.lv < mapLevel && mapLevel <= SysGameConfig.HERO_LV_MAX;
    view.setPage('c_open', opensLater);
    view.getChild('text_tips').text = TemplateReader.getLanguageById2(MAP_OPENS_TEXT, mapLevel);

    this.showPlayer();
    this.lastingBonuses.show();
    this.itemBuffs.show();
    this.refreshSet();

    // The page around the game may have the address of a customer service.
    view.getChild('btn_service').visible = !!hostPage.vipkefu;
    view.setPage('c_delete', ACCOUNT_DELETION_PLATFORMS.includes(SysGameConfig.Platform));
    if (hostPage.showIpAdd) {
      view.setPage('c_ipShow', true);
      view.getChild('text_ip').text = TemplateReader.getLanguageById2(
        Text.LAST_LOGIN,
        hostPage.lastDayLoginAdd || TemplateReader.getLanguageById(Text.UNKNOWN_PLACE),
      );
    }
    view.setPage('c_channel', publisher());
  }

  refreshSet(): void {
    this.settings.refreshSet();
  }

  /** Shows the player's figure, name, level, power, legion and VIP level. */
  private showPlayer(): void {
    const { view } = this;
    const headHero = CharData.getHeadId;
    ComFunConfig.createHeroSpineAni(view.getChild('head_icon'), null, headHero);
    view.getChild('lod_halo').url = ownHeroHalo(headHero);
    this.updateHeadFrame();
    view.getChild('txt_id').text = TemplateReader.getLanguageById2(
      SysGameConfig.editions ? UID_IN_EDITION_TEXT : UID_TEXT,
      CharData.playerUid,
    );
    view.getChild('text_name').text = CharData.charName;
    view.getChild('total_power').getChild('text_power').text = ComFunConfig.frameValue2(CharData.getTotalPower());
    view.getChild('text_lv').text = `Lv.${CharData.lv}`;
    showExperience(view);
    showLegion(view);
    showVip(view);
    this.belongingsChanged();
    // Parts for players of a higher level. They are empty in the present layout.
    view.getChild('Ctrl3').visible = CharData.lv >= numberSetting(Setting.BONUSES_FROM_LEVEL);
    view.getChild('Ctrl4').visible = CharData.lv >= numberSetting(Setting.CTRL4_FROM_LEVEL);
  }

  protected override belongingsChanged(): void {
    const tokens = CharData.getResValue(GameDataConfig.RESOURCE_ID_DAI_BI);
    this.view.getChild('text_num').text = ComFunConfig.frameValue(tokens);
  }

  /** Shows the player's portrait in its frame, and the title of the frame. */
  updateHeadFrame(): void {
    const { view } = this;
    const { inst } = PlayerHeadFrameLogic;
    PlayerHeadFrameLogic.updateHead(view.getChild('com_head'));
    const hasNoFrame = !inst.m_nCurID;
    view.setPage('c_nohave', hasNoFrame);
    view.getChild('btn_changeFrame').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.HEAD_FRAME);
    view.getChild('btn_changeFrame').showRedPoint(inst.isShowRedDot());
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_frame'), inst.m_nCurID);
  }

  /** Opens the input for a new name. It costs an item: without one, shows where to get it. */
  onClickChangeName(): void {
    const itemID = GameDataConfig.RESOURCE_ID_CHANGE_NAME;
    if (CharData.getResValue(itemID) > 0) openPanel(PanelManageIdx.GUIDE_INPUT_NAME);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: 1 });
  }

  /** The player has selected another count: of his logins, or of his recharges. */
  onContentChanged(): void {
    showCount(this.view);
  }

  override onHide(): void {
    super.onHide();
    this.itemBuffs.stop();
  }
}
