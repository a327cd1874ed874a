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
import { type PassRow, setUpAssaultTeam, showPass } from './assaultCard';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { InstanceDWLogic, INVITED } from './InstanceDWLogic';
import { turnPage } from '../turnPage';
import { PasswordUse } from './InstanceDWPasswordParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const HELP_TEXT = 9900134;
const NEEDS_LEVEL_TEXT = 905040;
const FOR_LEVEL_TEXT = 905041;
const ASSIST_TEXT = 905050;
const ATTEMPTS_WAIT_TEXT = 905046;
const MIN_PASSES = 3;
const PASSES_AHEAD = 2;
const PASSES_PER_PAGE = 3;
const BOUGHT = 2;

/** Main window of the joint assaults: the fortresses, with buttons to join or create a team. */
export class InstanceDW extends QF_Dialog<'FuBen/ChapterTeam'> {
  private passes: PassRow[] = [];
  private isInvited = false;

  constructor() {
    super('FuBen/ChapterTeam');
    const { view } = this;
    const list = view.getChild('lst_content');
    list.setVirtual();
    list.setRenderer(this, this.drawPass);
    view.getChild('btn_left').onClick(this, () => turnPage(list, -PASSES_PER_PAGE));
    view.getChild('btn_right').onClick(this, () => turnPage(list, PASSES_PER_PAGE));
    view.getChild('com_times').onClick(this, () => buyAttempts(BATTLE_TYPE));
    view
      .getChild('btn_jump')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_DW }));
    view.getChild('btn_arrangment').onClick(this, () => setUpAssaultTeam());
    view.getChild('btn_xiezhu').onClick(this, this.chooseFortressesToHelp);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private get state() {
    return InstanceDWLogic.inst.m_data;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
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
    this.view.getChild('lst_content').scrollToView(this.state.passID + 1);
    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.roomChanged);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.attemptsChanged);
    GameEventManager.onMsg(Proto.API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq, this, this.update);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_DW);
    return true;
  }

  /** Once a day, reminds a player who comes from the list of modes that he has attempts left. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (this.isInvited || InstanceDWLogic.tap !== 1 || !InstanceDWLogic.getSurplusCount()) return;
    InstanceDWLogic.sendIsShowTips(2);
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_LIST))
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        content: TemplateReader.getLanguageById(ATTEMPTS_WAIT_TEXT),
      });
  }

  private roomChanged(): void {
    if (this.state?.ownRoom) {
      this.closeWithPopups();
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM);
    } else this.update();
  }

  /** If the player has bought an attempt to follow an invitation, opens the team that invited him. */
  private attemptsChanged(): void {
    const { isLackTime, roomData } = InstanceDWLogic;
    if (isLackTime === BOUGHT && roomData) {
      InstanceDWLogic.isLackTime = 0;
      InstanceDWLogic.roomData = null;
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM_LIST, { ...roomData, isOut: true });
    }
    this.update();
  }

  private update(): void {
    const { view, state } = this;
    if (!state) return;
    const allPasses = TemplateReader.getTemplateArray(TemplateReader.FB_TEAM_WORD);
    this.passes = allPasses.slice(0, Math.max(MIN_PASSES, state.passID + PASSES_AHEAD));
    view.getChild('lst_content').numItems = this.passes.length;
    view.getChild('com_times').getChild('text_count').text = String(InstanceDWLogic.getSurplusCount());
    const assists = InstanceDWLogic.getXiezhuSurplusCount();
    view.getChild('btn_xiezhu').title = TemplateReader.getLanguageById2(ASSIST_TEXT, assists ? `(${assists})` : '');
  }

  private drawPass(index: number, card: UiOf<'FuBen/assault_card'>): void {
    const pass = this.passes[index];
    const won = this.state?.passID ?? 0;
    card.name = `pass_${pass.id}`;
    const lacksLevel = CharData.lv < pass.userLv && pass.id > won;
    showPass(card, pass, undefined, lacksLevel || pass.id > won + 1);
    if (lacksLevel) card.setPage('c_state', 1);
    card.setPage('c_btnShow', 0);
    card.getChild('text_limit').text = TemplateReader.getLanguageById2(
      lacksLevel ? NEEDS_LEVEL_TEXT : FOR_LEVEL_TEXT,
      pass.userLv,
    );
    card.getChild('text_locked').text =
      pass.id > won + 1 ? TemplateReader.getLanguageById(Text.STAGE_BEFORE_FIRST) : '';
    const join = card.getChild('btn_add_team');
    const create = card.getChild('btn_create_team');
    join.offAll(this);
    create.offAll(this);
    join.onClick(this, this.withTeam, [() => this.join(pass)]);
    create.onClick(this, this.withTeam, [() => this.create(pass)]);
  }

  private withTeam(then: () => void): void {
    if (InstanceDWLogic.isNullTeam()) setUpAssaultTeam(then);
    else then();
  }

  /**
   * Opens the list of fortresses in which the player can help others. A team is needed first: without one, every
   * fortress would be too strong.
   */
  private chooseFortressesToHelp(): void {
    if (this.state?.passID) this.withTeam(() => openPanel(PanelManageIdx.INSTANCE_DW_TEAM_XIEZHU));
    else prompt(Text.CLEAR_STAGE_FIRST, this.passes[0].name);
  }

  private join({ id }: PassRow): void {
    const mayAssist = id <= (this.state?.passID ?? 0) && InstanceDWLogic.getXiezhuSurplusCount() > 0;
    if (mayAssist || hasAttempt(BATTLE_TYPE)) openPanel(PanelManageIdx.INSTANCE_DW_TEAM_LIST, { passID: id });
  }

  private create({ id }: PassRow): void {
    if (hasAttempt(BATTLE_TYPE))
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.CREATE, passID: id });
  }
}
