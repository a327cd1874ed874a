import { ActivityLogic } from '../activity/ActivityLogic';
import { CampaginLogic } from '../battle/CampaginLogic';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { DynastyLogic } from '../court/DynastyLogic';
import { offerFavour } from '../court/favours';
import { MinisterLogic } from '../court/MinisterLogic';
import { PalaceData } from '../court/PalaceData';
import { type BoundArgs, Callback, type Fn } from '../engine/Callback';
import type { UiComponent } from '../engine/ui/UiComponent';
import { baseQuality } from '../hero/heroes/heroSouls';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ChatTypeInterface } from './ChatTypeInterface';
import { WriteTo } from './mailRecords';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { type PlayerInfosData, ProfileFor } from './PlayerInfosData';
import { PlayerInfosSeat } from './PlayerInfosSeat';
import { sendViewSoldierInfo, sendViewHeroInfo } from './viewBelongings';

const CHAT_TEXT = 1002001;
const MAIL_TEXT = 1001001;
const NO_TROOPS_TEXT = 105636;
const NOT_TO_BE_FOUGHT_TEXT = 1001027;
const CHAT_OPENS_AT_TEXT = 1106026;
const TOO_LOW_TEXT = 1106025;
const NONE = '--';
/** Value of `Head` for players without a portrait. */
const NO_PORTRAIT = 1;
/** Pages of the controller `c_gift`. */
enum Favour {
  NONE = 1,
  READY,
  GIVEN,
}

enum ListTab {
  HEROES,
  TROOPS,
}

const ACTION_BUTTONS = ['btn_battle', 'self_talk', 'email_send', 'btn_detail', 'btn_activity', 'out_Regiment'] as const;

/**
 * Window with the profile of another player and actions such as chat, mail and challenge. Other windows open it for a
 * purpose, for example to assign posts in the legion: `selectChange` of the record decides which buttons are shown.
 *
 * The window opens empty and requests the profile. When it has arrived, `eventInit` fills the window.
 */
export class PlayerInfos extends QF_Window<'Common/PlayersInfos'> {
  private uid = 0;
  private dismissMember: Callback | null = null;
  /** Part of the window about the shown player's post in the legion. */
  readonly seat = new PlayerInfosSeat(this);
  private isInPalace = false;

  constructor() {
    super('Common/PlayersInfos');
    const { view } = this;
    view.getChild('self_talk').title = TemplateReader.getLanguageById(CHAT_TEXT);
    view.getChild('email_send').title = TemplateReader.getLanguageById(MAIL_TEXT);

    view.getChild('btn_battle').onClick(this, this.qiecuo);
    view.getChild('self_talk').onClick(this, this.privateChat);
    view.getChild('email_send').onClick(this, this.openEmail);
    view.getChild('btn_detail').onClick(this, () => OtherPlayerDataLogic.sendPlayerCompare(this.uid, this.other.Lv));
    view
      .getChild('btn_activity')
      .onClick(this, () =>
        openPanel(PanelManageIdx.ACTIVITY_COPY_CARD, { type: 0, heroinfos: this.other.Heros, uid: this.uid }),
      );
    view
      .getChild('brn_dachen')
      .onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_MINISTER, { playerUID: this.uid, playerName: this.other.Name }),
      );
    view.getChild('btn_gift').onClick(this, () => offerFavour(this.uid));
    view.getChild('out_Regiment').onClick(this, this.outRegiment);
    for (const tab of ['btn_tab_hero', 'btn_tab_army'] as const)
      view.getChild(tab).onClick(this, this.getBtnStateChange);
  }

  private get other(): OtherPlayerDataLogic {
    return OtherPlayerDataLogic.inst;
  }

  /** False until the requested profile has arrived. `other` may still hold another player's data. */
  private get isKnown(): boolean {
    return this.other.uid === this.uid;
  }

  private get isOwn(): boolean {
    return this.uid === CharData.playerUid;
  }

  /** Whether the player of the last received profile is on another server. */
  private get isOnOtherServer(): boolean {
    return this.other.serverID !== CharData.m_nServerID;
  }

  /** Requests the profile and opens an empty window, which `eventInit` fills when the profile has arrived. */
  override onDisplay(record: PlayerInfosData): boolean {
    super.onDisplay(record);
    // The author of system messages has no profile.
    if (record.uid === SysGameConfig.SYSTEM_UID) return false;
    const { uid, selectChange: purpose } = record;
    this.uid = uid;
    this.view.setPage('selectChange', purpose);
    this.isInPalace = purpose === ProfileFor.PALACE;
    this.seat.display(record);
    this.showFavour();
    OtherPlayerDataLogic.sendOtherPlayerInfo(this.uid);
    this.eventInit();
    GameEventManager.on(GameEventType.OTHER_PLAYER, this, this.eventInit);
    GameEventManager.on(GameEventType.PALACE_VISIT_UPDATE, this, this.showFavour);
    GameEventManager.on(GameEventType.MINISTER_LOGIC_UPDATE, this, this.updateMinister);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.updateMinister);
    GameEventManager.on(GameEventType.LEGION_IMPEACH_MASTER, this, this.closeInterfaceAndRestore);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.dismissMember = null;
    this.seat.hide();
  }

  /** Sets the function that dismisses the shown player from the legion. Used by the list of members. */
  onClickOut<Method extends Fn>(owner: object | null, method: Method, args?: BoundArgs<Method>): void {
    this.dismissMember = Callback.of(owner, method, args, false);
  }

  private outRegiment(): void {
    this.dismissMember?.run();
    this.closeInterface();
  }

  // Showing the profile

  /** Shows the profile. Until it has arrived, the window is empty and its buttons do nothing. */
  private eventInit(): void {
    const { view, isKnown: hasProfile } = this;
    for (const button of ACTION_BUTTONS) view.getChild(button).enabled = hasProfile;
    if (hasProfile && CharData.isDisableTextFun()) view.getChild('email_send').enabled = false;
    this.initUI();
    this.initBtn();
    this.updateMinister();
    view.setPage('c_tab', ListTab.HEROES);
    this.drawList();
    // Shows the player's post in the legion, if the window was opened because of it.
    if (hasProfile) this.seat.initChallengeUI();
  }

  /** Writes the player's name, legion, level, post, rank, fame and power, and shows his portrait. */
  private initUI(): void {
    const { view, other, isKnown } = this;
    const whenKnown = (value: unknown) => (isKnown ? String(value) : '');
    const legion = LegionData.getLegionSimpleInfo(other.RegimentId);

    view.getChild('txt_name').text = whenKnown(other.Name);
    view.getChild('txt_vip').text = whenKnown(other.Vip);
    view.getChild('com_power').getChild('text_power').text =
      isKnown && other.playerPower ? ComFunConfig.frameValue2(other.playerPower) : '0';
    view.getChild('playerinfo0').text = whenKnown(
      legion ? LegionLogic.formatLegionFlagName(other.rName, legion.strIconName) : other.rName,
    );
    view.getChild('playerinfo1').text = whenKnown(other.Lv);
    view.getChild('com_changeOffice').getChild('playerinfo2').text = whenKnown(other.Office);
    view.getChild('playerinfo3').text = whenKnown(other.Rank || NONE);
    view.getChild('text_fame').text = whenKnown(
      TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, other.RegimentFame)?.fame ?? NONE,
    );

    const figure = view.getChild('head_player');
    const hasPortrait = isKnown && other.Head !== NO_PORTRAIT;
    if (hasPortrait) ComFunConfig.createHeroSpineAni(figure, null, other.Head);
    else figure.visible = false;
    view.getChild('lod_halo').url = hasPortrait ? ResConfig.getHeroHaloUrl(baseQuality(other.Head)) : '';

    // The host page decides whether players see from where others have logged in.
    view.setPage('c_ipShow', !!hostPage.showIpAdd);
    view.getChild('text_ip').text = whenKnown(
      TemplateReader.getLanguageById2(
        Text.LAST_LOGIN,
        other.LoginAdd || TemplateReader.getLanguageById(Text.UNKNOWN_PLACE),
      ),
    );
  }

  /** Shows the buttons that make sense for the shown player: none against himself, few for another server. */
  private initBtn(): void {
    const { view, other, isOwn, isKnown: hasProfile } = this;
    const copyActivity = ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_COPY_CARD);
    const canCopyHeroes = !!copyActivity && ActivityLogic.inst.isStart(copyActivity.activityId);
    view.setPage('state', !isOwn && canCopyHeroes);
    const { isOnOtherServer } = this;
    // The player's server is unknown before his profile has arrived.
    const hidesMessageButtons = isOwn || (hasProfile && isOnOtherServer);
    view.setPage('c_cross', hidesMessageButtons);
    view.getChild('out_Regiment').visible = !!this.dismissMember && other.isShowOutBtn();
    view.getChild('btn_detail').visible = !isOwn && !isOnOtherServer;
    view.getChild('btn_battle').visible = !isOwn && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_ARENA);
  }

  /** Shows whether the king can grant the shown player a favour. Only for a profile that was opened from the palace. */
  private showFavour(): void {
    const { GraceData } = PalaceData.inst;
    const mayGrant = this.isInPalace && MinisterLogic.inst.isKing() && !this.isOwn;
    const favour = GraceData.isGrace(this.uid) ? Favour.READY : Favour.GIVEN;
    this.view.setPage('c_gift', mayGrant ? favour : Favour.NONE);
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.FAVOURS_LEFT,
      GraceData.getSurplusGraceValue(),
    );
  }

  /** Shows the player's post at the court on the button `brn_dachen`. */
  private updateMinister(): void {
    const button = this.view.getChild('brn_dachen');
    const heldPost = [...MinisterLogic.inst.m_mapData].find(([, { playerUID }]) => playerUID === this.uid);
    const post = heldPost?.[0] ?? 0;
    button.setPage('job', post);
    button.title =
      TemplateReader.getHeadFrameTemplateByMinisterID(post)?.name ?? TemplateReader.getLanguageById(Text.DYNASTY);
    const hasCourt = DynastyLogic.inst.m_data.aryLastGroup.length > 0;
    button.visible = hasCourt && this.isKnown && this.other.serverID === CharData.m_nServerID;
  }

  /** Called when the player taps the tab of the heroes or the troops. Low players have no troops yet. */
  private getBtnStateChange(): void {
    const hasTroops = this.other.Lv >= FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_CAMP);
    if (this.showsTroops && !hasTroops) {
      this.view.setPage('c_tab', ListTab.HEROES);
      prompt(NO_TROOPS_TEXT);
      return;
    }
    this.drawList();
  }

  private get showsTroops(): boolean {
    return this.view.getController('c_tab').selectedIndex === ListTab.TROOPS;
  }

  /** Lists the player's best heroes or troops. A tap opens their details. */
  private drawList(): void {
    const { other, uid: playerUID } = this;
    const list = this.view.getChild('soldier_list');
    const showsTroops = this.showsTroops;
    const cards = showsTroops
      ? other.Army.map(({ soldierId, soldierUid, lv, star }) => ({
          type: GameDataConfig.COST_TYPE_ARMY,
          itemID: soldierId,
          lv,
          star,
          potential: 0,
          open: () => sendViewSoldierInfo({ playerUID, soldierUID: num(soldierUid) }),
        }))
      : other.Heros.map(({ defId, heroUid, lv, star, quality }) => ({
          type: GameDataConfig.COST_TYPE_HERO,
          itemID: defId,
          lv,
          star,
          potential: quality,
          open: () => sendViewHeroInfo({ playerUID, heroUID: num(heroUid) }),
        }));
    list.itemRenderer = (index, slot) => {
      const { lv: itemValue, open: openDetails, ...card } = cards[index];
      ComSlot.createEx(slot, { ...card, itemValue, heroRank: 1 });
      (slot as UiComponent).offAll(this);
      (slot as UiComponent).onClick(this, openDetails);
    };
    list.numItems = this.isKnown ? cards.length : 0;
  }

  // Challenge, private chat and mail

  /** Challenges the player to a duel: first the own team is chosen. */
  private qiecuo(): void {
    if (!this.other.fight) {
      prompt(NOT_TO_BE_FOUGHT_TEXT);
      return;
    }
    const runsOnce = false;
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_QIECUO,
      aryHero: heroCandidates(),
      hCallback: Callback.of(
        null,
        () => CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_QIECUO, 0, String(this.uid)),
        [],
        runsOnce,
      ),
    });
  }

  /** Opens a private chat. Both players must have reached the level for it. */
  private privateChat(): void {
    const level = FunctionManage.inst.getOpenLV(FunctionManageIdx.SELF_CHAT);
    if (CharData.lv < level) {
      prompt(CHAT_OPENS_AT_TEXT, level);
    } else if (this.other.Lv < level) {
      prompt(TOO_LOW_TEXT);
    } else {
      openPanel(PanelManageIdx.CHAT_WND, {
        tab: ChatTypeInterface.CHAT_TYPE_PRIVATE,
        nPlayerUID: this.uid,
        strPlayerName: this.other.Name,
      });
      this.closeInterface();
    }
  }

  private openEmail(): void {
    const { uid: playerUID, Name: playerName, RegimentId: playerLegionID } = this.other;
    openPanel(PanelManageIdx.MAIL_WRITE_WND, { type: WriteTo.PLAYER, playerUID, playerName, playerLegionID });
    this.closeInterface();
  }
}
