import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { timer } from '../../engine/Timers';
import { HeroTeamLogic } from '../../hero/teams/HeroTeamLogic';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import type { Reply } from '../../proto/Proto';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { type OfficeState, officeState } from '../../worldmap/offices/offices';
import { type Defence, readDefence } from '../../worldmap/offices/teams';
import { isPostWon, OfficeAction, readOutcome, teamsFor } from '../../worldmap/seatRules';
import { GodOfWarData } from '../godOfWar/GodOfWarData';
import { lostBattle } from './lostOfficeBattle';
import { OfficeRow } from './OfficeRow';
import type { WMapCityOfficerBattleData } from './WMapCityOfficerBattleData';
import { SettlementStyle, SettlementType } from '../godOfWar/GodOfWarSettlementData';

const { COMBAT_TYPE_OFFICER: BATTLE_TYPE } = BattleType;
const HELP_TEXT = 9900230;
const NEW_HOLDER_TEXT = 1106085;
const ROWS = [1, 2, 3, 4, 5] as const;
/** Sent in place of the holder's uid if no player holds the office, so that guards defend it. */
const GUARDS_UID = -1;
/** Four and five rows fit on the screen only if they are smaller. */
const MIN_TEAMS_FOR_NARROW = 4;
/** Milliseconds between two fights, and until the window can be closed if no reply comes. */
const MS_BETWEEN_FIGHTS = 1000;
const MS_UNTIL_CLOSABLE = 3000;

/**
 * Challenge for a city office (a player's official post in a city): the player's teams opposite those of the holder.
 *
 * `challenge` sends the teams. The reply calls `playFights`, which shows one fight after another and then opens a window
 * with the result (`showResult`). Both windows close together. If the challenge fails, `allowRetry` unblocks this one.
 */
export class WMapCityOfficerBattle extends QF_Dialog<'Arena/CityOfficerrrangment'> {
  private record!: WMapCityOfficerBattleData;
  private readonly rows: OfficeRow[];
  /** Number of teams that fight on each side. */
  private nTeamNum = 0;
  /** Numbers of the player's teams, from 1 on, in the order in which they fight. */
  private aryGroup: number[] = [];
  private enemyTeams: Defence[] = [];
  /**
   * The holder of the city office whom the window shows. The challenge names him: the server refuses it if another
   * player has the office now.
   */
  private officeHolder: OfficeState | undefined;

  constructor() {
    super('Arena/CityOfficerrrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.GOD_OF_WAR_MATCH_BG;
    this.fillScreen(view.getChild('lod_bg'));
    const usedRows = () => this.rows.slice(0, this.nTeamNum);
    this.rows = ROWS.map((row) => new OfficeRow(view.getChild(`com_team${row}`), row, usedRows));
    view.getChild('btn_complete').onClick(this, this.challenge);
    for (const name of ['btn_close', 'btn_close_2'] as const)
      view.getChild(name).onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  /** Shows the player's teams and those of the office's holder. */
  override onDisplay(record: WMapCityOfficerBattleData): boolean {
    // A window that was only hidden keeps its challenge, and the order of the player's teams.
    const isContinued = record.isBack();
    const challenge: WMapCityOfficerBattleData | undefined = isContinued ? this.record : record;
    if (!challenge?.CityTm || !challenge.OfficerTm) return false;
    super.onDisplay(record);
    guideDone();
    if (!isContinued) {
      this.record = record;
      this.aryGroup = [...record.aryGropu];
      this.nTeamNum = teamsFor(record.OfficerTm!);
    }
    this.setBlocked(false);
    this.view.setPage('c_team', this.nTeamNum - 1);
    this.readEnemy();
    this.showPlayers();
    this.showTeams({ isEntry: true });

    GameEventManager.on(E.OFFICER_BATTLE_RESULT, this, this.playFights);
    GameEventManager.on(E.OFFICER_BATTLE_NEED_UPDATE, this, this.onHolderChanged);
    GameEventManager.on(E.OFFICER_CITYPOS_ERROR, this, this.allowRetry);
    GameEventManager.on(E.GODOFWAR_CHANGE_GROUP, this, this.swapTeams);
    // This window closes together with that of the result: the first event is for a victory, the second for a defeat.
    GameEventManager.on(E.GODOFWAR_SETTLEMENT_CLOSE, this, this.closeInterface);
    GameEventManager.on(E.PANEL_HIDE_SUCCESS, this, this.onPanelClosed);
    return true;
  }

  /**
   * If the outcome is not among the missed replies, the challenge was lost with the connection and can be sent again.
   */
  override socketReconnect(): void {
    Requests.afterMissed(() => !this.isPlaying && this.allowRetry());
  }

  override onHide(): void {
    super.onHide();
    this.isPlaying = false;
    timer.clearAll(this);
    for (const row of this.rows) row.stop();
  }

  override closeInterface(): void {
    if (!this.isPlaying) super.closeInterface();
  }

  override closeInterfaceAndRestore(): void {
    if (!this.isPlaying) super.closeInterfaceAndRestore();
  }

  /**
   * Whether the fights of a challenge are being shown. The window cannot be closed before the last one. Matches of the
   * God of War contest use the same flag.
   */
  private get isPlaying(): boolean {
    return GodOfWarData.IS_PLAY_BATTLE_ANI;
  }

  private set isPlaying(isPlaying: boolean) {
    GodOfWarData.IS_PLAY_BATTLE_ANI = isPlaying;
  }

  private get cityId(): number {
    return this.record.CityTm!.id;
  }

  /** Blocks all taps and hides the close button while a challenge is requested and shown. */
  private setBlocked(isBlocked: boolean): void {
    this.view.getChild('com_dialogmask').visible = isBlocked;
    this.showClose(!isBlocked);
  }

  /** Shows or hides the close button. The layout for small games has its own. */
  private showClose(isShown: boolean): void {
    const isSmallGame = CharData.isSmallGame();
    this.view.getChild('btn_close').visible = isShown && !isSmallGame;
    this.view.getChild('btn_close_2').visible = isShown && isSmallGame;
  }

  /** Reads who holds the office now, with his teams and the health that earlier challenges have left to his heroes. */
  private readEnemy(): void {
    this.officeHolder = officeState(this.cityId, this.record.CityIndex);
    const details = ManageBasis.CityData.CityInfos[this.cityId - 1]?.[this.record.CityIndex];
    this.enemyTeams = readDefence(details?.initHeroStr ?? '');
    const health = ManageBasis.classes.CityData.heroHpStrToInfo(details?.heroHpStr ?? '');
    for (const row of this.rows) row.setEnemyHp(health);
  }

  /** Shows the portraits of the player, with the name of his legion, and of the office's holder. */
  private showPlayers(): void {
    const { view, officeHolder } = this;
    const legion = LegionData.getLegionSimpleInfo(LegionData.inst.legionID);
    view.getChild('text_name1').text = ComFunConfig.getCrossName(legion?.strIconName ?? '');
    PlayerHeadFrameLogic.updateHead(view.getChild('com_head1'));
    view.getChild('text_name2').text = officeHolder?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_head2'), officeHolder?.iconStr);
  }

  /** Hero uids of one of the player's teams for such challenges; teams count from 1. */
  private teamOf(number: number): number[] {
    const savedTeam = HeroTeamLogic.inst.m_aryTeam[1000 * BATTLE_TYPE + number] ?? '';
    return savedTeam
      .split(',')
      .map(Number)
      .filter((uid) => uid > 0);
  }

  /** Shows each team of the player opposite the one that it will fight. When the window opens, the rows move in. */
  private showTeams({ isEntry }: { isEntry: boolean }): void {
    this.rows.forEach((row, index) => {
      const isUsed = index < this.nTeamNum;
      row.visible = isUsed;
      if (!isUsed) return;
      if (isEntry) row.setNarrow(this.nTeamNum >= MIN_TEAMS_FOR_NARROW);
      const ownTeam = this.aryGroup[index];
      row.showOwn(ownTeam, this.teamOf(ownTeam));
      // If a player holds the office, only his first teams are visible.
      const { teamhide: firstHiddenTeam } = this.record.OfficerTm!;
      const isEnemyVisible = this.isHeldByGuards || index < firstHiddenTeam;
      const enemyTeam = this.enemyTeams[index] ?? { heroes: [], power: 0 };
      row.showEnemy(index, isEnemyVisible ? enemyTeam : null);
      if (isEntry) row.moveIn();
    });
  }

  /** Whether no player holds the office, so that guards defend it. */
  private get isHeldByGuards(): boolean {
    return this.officeHolder?.fake === 1;
  }

  /** The player has dragged the team of one row onto that of another; rows count from 1. */
  private swapTeams(from: number, to: number): void {
    const { aryGroup: teams } = this;
    [teams[from - 1], teams[to - 1]] = [teams[to - 1], teams[from - 1]];
    this.showTeams({ isEntry: false });
  }

  /** Sends the challenge as "team,team,…|uid of the holder". */
  private challenge(): void {
    const holderUid = this.isHeldByGuards ? GUARDS_UID : (this.officeHolder?.playerUid ?? GUARDS_UID);
    const { CityLogic } = ManageBasis.classes;
    const teams = `${this.aryGroup.join()}|${holderUid}`;
    CityLogic.sendCityPosCommon(OfficeAction.CHALLENGE, this.cityId, this.record.CityIndex, teams);
    this.setBlocked(true);
    // If no reply comes, the player can at least close the window.
    timer.once(MS_UNTIL_CLOSABLE, this, this.showClose, [true]);
  }

  // Fights

  /** The server has decided the challenge: plays its fights one after another, then shows the result. */
  private playFights({ type, batResult }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type !== OfficeAction.OUTCOME) return;
    const { attacker, fights } = readOutcome(batResult);
    const isOwnChallenge = attacker === CharData.playerUid;
    if (!isOwnChallenge) return;
    this.isPlaying = true;
    // A fight without data is null: its row stays as it is.
    fights.forEach((fight, row) => {
      if (fight) timer.once(MS_BETWEEN_FIGHTS * row, this.rows[row], () => this.playFight(row, fight.isWon));
    });
    timer.once(MS_BETWEEN_FIGHTS * fights.length, this, this.showResult, [isPostWon(fights)]);
  }

  private playFight(row: number, isWon: boolean): void {
    const isWindowOpen = this.onStage;
    if (isWindowOpen) this.rows[row].playFight(isWon);
  }

  /** Shows the office that the player has won, or the defeat window with advice. */
  private showResult(isWon: boolean): void {
    this.isPlaying = false;
    const { CityTm: cityTm, OfficerTm: officerTm } = this.record;
    if (isWon)
      openPanel(
        P.GODOFWAR_SETTLEMENT,
        { type: SettlementType.OFFICER, style: SettlementStyle.WON, cityTm, officerTm },
        thenGuideDone(),
      );
    else openPanel(P.BATTLE_LOSE, { data: lostBattle(this.cityId, this.teamOf(this.aryGroup[0])) }, thenGuideDone());
  }

  /** Closes this window after the defeat window. */
  private onPanelClosed({ panelID }: ComponentBasis): void {
    if (panelID !== P.BATTLE_LOSE) return;
    guideDone();
    this.closeInterface();
  }

  /** The challenge has failed: unblocks the window, so that the player can change his teams and try again. */
  private allowRetry(): void {
    this.isPlaying = false;
    timer.clear(this, this.showClose);
    this.setBlocked(false);
  }

  /** Another player has taken the office meanwhile. */
  private onHolderChanged(): void {
    this.allowRetry();
    prompt(NEW_HOLDER_TEXT);
    this.closeInterface();
  }
}
