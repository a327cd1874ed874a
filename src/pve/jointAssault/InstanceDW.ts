import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { setUpAssaultTeam, type FortressRow, showFortress, CardPlace } from './assaultCard';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { InstanceDWLogic, INVITED, TIP_SEEN } from './InstanceDWLogic';
import { LackingAttempt } from '../../core/LackingAttempt';
import { turnPage } from '../turnPage';
import { PasswordUse } from './InstanceDWPasswordParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const HELP_TEXT = 9900134;
const NEEDS_LEVEL_TEXT = 905040;
const FOR_LEVEL_TEXT = 905041;
const ASSIST_TEXT = 905050;
const ATTEMPTS_WAIT_TEXT = 905046;
const MIN_FORTRESSES = 3;
const FORTRESSES_AHEAD = 2;
const FORTRESSES_PER_PAGE = 3;

/**
 * Main window of the joint assaults: the fortresses, with buttons to join or create a team. As soon as the player is in
 * a team, this window closes and that of his room opens (`roomChanged`).
 */
export class InstanceDW extends QF_Dialog<'FuBen/ChapterTeam'> {
  private fortresses: FortressRow[] = [];
  private isInvited = false;

  constructor() {
    super('FuBen/ChapterTeam');
    const { view } = this;
    const list = view.getChild('lst_content');
    list.setVirtual();
    list.setRenderer(this, this.drawFortress);
    view.getChild('btn_left').onClick(this, () => turnPage(list, -FORTRESSES_PER_PAGE));
    view.getChild('btn_right').onClick(this, () => turnPage(list, FORTRESSES_PER_PAGE));
    view.getChild('com_times').onClick(this, () => buyAttempts(BATTLE_TYPE));
    view
      .getChild('btn_jump')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_DW }));
    view.getChild('btn_arrangment').onClick(this, () => setUpAssaultTeam());
    view.getChild('btn_xiezhu').onClick(this, this.chooseFortressesToHelp);
  }

  /**
   * Shows the list of fortresses, scrolled to its end: there are those that the player has not won yet. A player who is
   * in a team sees the room of his team instead.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    // Shortly after the login, the server may not have sent the player's progress yet.
    if (!this.state) {
      InstanceDWLogic.inst.sendGetInfo();
      return false;
    }
    if (this.state.ownRoom) {
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM);
      return false;
    }

    super.onDisplay(record);
    this.isInvited = record?.param === INVITED;
    this.update();
    const lastIndex = this.state.passID + FORTRESSES_AHEAD - 1;
    this.view.getChild('lst_content').scrollToView(lastIndex);

    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.roomChanged);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.attemptsChanged);
    GameEventManager.onMsg(Proto.API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq, this, this.update);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_DW);
    return true;
  }

  /** Once a day, reminds a player who comes from the list of modes that he has attempts left. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    // `tap` is 1 if the player has not been reminded today.
    const wasRemindedToday = InstanceDWLogic.tap !== 1;
    const hasAttempts = InstanceDWLogic.getSurplusCount() > 0;
    if (this.isInvited || wasRemindedToday || !hasAttempts) return;

    // Counts for today even if the player does not come from the list and sees no reminder.
    InstanceDWLogic.sendIsShowTips(TIP_SEEN);
    const comesFromList = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_LIST);
    if (comesFromList)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        content: TemplateReader.getLanguageById(ATTEMPTS_WAIT_TEXT),
      });
  }

  /** Opens the room when the player has joined or created a team. */
  private roomChanged(): void {
    if (this.state?.ownRoom) {
      this.closeWithPopups();
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM);
    } else this.update();
  }

  /** If the player has bought an attempt to follow an invitation, opens the team that invited him. */
  private attemptsChanged(): void {
    const { isLackTime, roomData: invitation } = InstanceDWLogic;
    if (isLackTime === LackingAttempt.BOUGHT && invitation) {
      InstanceDWLogic.isLackTime = LackingAttempt.NONE;
      InstanceDWLogic.roomData = null;
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM_LIST, { ...invitation, isOut: true });
    }
    this.update();
  }

  /** Lists the fortresses that the player has won and the next two, and updates his attempts and assists. */
  private update(): void {
    const { view, state } = this;
    if (!state) return;
    const allFortresses = TemplateReader.getTemplateArray(TemplateReader.FB_TEAM_WORD);
    this.fortresses = allFortresses.slice(0, Math.max(MIN_FORTRESSES, state.passID + FORTRESSES_AHEAD));
    view.getChild('lst_content').numItems = this.fortresses.length;
    view.getChild('com_times').getChild('text_count').text = String(InstanceDWLogic.getSurplusCount());
    const assistsLeft = InstanceDWLogic.getXiezhuSurplusCount();
    const assistsText = assistsLeft ? `(${assistsLeft})` : '';
    view.getChild('btn_xiezhu').title = TemplateReader.getLanguageById2(ASSIST_TEXT, assistsText);
  }

  /**
   * Draws a fortress with buttons to join or create a team. The player needs its level, and a victory in the fortress
   * before it.
   */
  private drawFortress(index: number, card: UiOf<'FuBen/assault_card'>): void {
    const fortress = this.fortresses[index];
    const highestWon = this.state?.passID ?? 0;
    const isWon = fortress.id <= highestWon;
    const lacksLevel = CharData.lv < fortress.userLv && !isWon;
    const lacksVictory = fortress.id > highestWon + 1;
    card.name = `pass_${fortress.id}`;
    showFortress(card, fortress, { isOutOfReach: lacksLevel || lacksVictory });
    card.setPage('c_btnShow', CardPlace.LIST);
    card.getChild('text_limit').text = TemplateReader.getLanguageById2(
      lacksLevel ? NEEDS_LEVEL_TEXT : FOR_LEVEL_TEXT,
      fortress.userLv,
    );
    card.getChild('text_locked').text = lacksVictory ? TemplateReader.getLanguageById(Text.STAGE_BEFORE_FIRST) : '';

    const joinButton = card.getChild('btn_add_team');
    const createButton = card.getChild('btn_create_team');
    joinButton.offAll(this);
    createButton.offAll(this);
    joinButton.onClick(this, this.withHeroes, [() => this.joinTeam(fortress)]);
    createButton.onClick(this, this.withHeroes, [() => this.createTeam(fortress)]);
  }

  /** Calls `next` as soon as the player has chosen heroes for joint assaults. */
  private withHeroes(next: () => void): void {
    if (InstanceDWLogic.isNullTeam()) setUpAssaultTeam(next);
    else next();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /**
   * Opens the list of fortresses in which the player can help others. Heroes are needed first: without them, every
   * fortress would be too strong.
   */
  private chooseFortressesToHelp(): void {
    const hasWonAny = !!this.state?.passID;
    if (hasWonAny) this.withHeroes(() => openPanel(PanelManageIdx.INSTANCE_DW_TEAM_XIEZHU));
    else prompt(Text.CLEAR_STAGE_FIRST, this.fortresses[0].name);
  }

  /** Opens the list of teams. Without an attempt, the player can only assist, in a fortress that he has won. */
  private joinTeam({ id }: FortressRow): void {
    const canAssist = id <= (this.state?.passID ?? 0) && InstanceDWLogic.getXiezhuSurplusCount() > 0;
    if (canAssist || hasAttempt(BATTLE_TYPE)) openPanel(PanelManageIdx.INSTANCE_DW_TEAM_LIST, { passID: id });
  }

  private createTeam({ id }: FortressRow): void {
    if (hasAttempt(BATTLE_TYPE))
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.CREATE, passID: id });
  }

  private get state() {
    return InstanceDWLogic.inst.m_data;
  }
}
