import { BattleType } from '../../core/BattleType';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { HeroData } from '../../hero/heroes/HeroData';
import { CommonBattleTeamData } from '../../hero/teams/CommonBattleTeamData';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { copyTeams } from '../copyTeams';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { GodOfWarMatchEndCom } from './GodOfWarMatchEndCom';
import { TEAMS, teamsText } from './godOfWarRules';
import { SettlementStyle } from './GodOfWarSettlementData';
import { showGrade } from './gradePictures';
import { OrderTip } from './OrderTip';
import { playMatch } from './playMatch';

type Battle = Reply<'ProtoClash_ClashBattleReq'>;

const { API } = Proto;
const HELP_TEXT = 9900158;
const REPLY_TIMEOUT_MS = 15_000;
const SHOWN_TEAMS = [0, 1, 2, 3, 4, 5] as const;

const pointsText = (score: number) => TemplateReader.getLanguageById2(Text.MATCH_POINTS, score);

/**
 * A God of War match: the player's three teams opposite those of the opponent. Before the match, the player can swap
 * his teams and change their heroes (`editedTeams`).
 *
 * `startBattle` sends the teams. The reply calls `playFights`, which shows the three fights and opens the result
 * window. Both windows close together.
 */
export class GodOfWarMatchEnd extends QF_Dialog<'Arena/GodArrangment'> {
  /** The player's three teams, then those of the opponent. */
  private readonly teams: GodOfWarMatchEndCom[];
  private readonly orderTip = new OrderTip(this.view);

  constructor() {
    super('Arena/GodArrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.GOD_OF_WAR_MATCH_BG;
    this.fillScreen(view.getChild('lod_bg'));
    this.teams = SHOWN_TEAMS.map(
      (team) =>
        new GodOfWarMatchEndCom(
          view.getChild(`com_team_${team}`),
          team,
          BattleType.COMBAT_TYPE_GODOFWAR,
          team < TEAMS ? () => this.ownTeams : undefined,
        ),
    );
    view.getChild('btn_complete').onClick(this, this.startBattle);
    view.getChild('btn_none').onClick(this, this.clearTeams);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  private get ownTeams(): GodOfWarMatchEndCom[] {
    return this.teams.slice(0, TEAMS);
  }

  /** The player's teams with his changes for this match. The team windows read and change them too. */
  private get editedTeams() {
    return CommonBattleTeamData.inst.tem_MapHero;
  }

  /** Shows the player's saved teams and those of the opponent whom the server has found. */
  override onDisplay(): boolean {
    const canFight = GodOfWarData.isStart() && !!GodOfWarData.inst.enemyInfo;
    if (!canFight) return false;
    super.onDisplay();
    this.setBusy(false);
    for (const team of this.teams) team.onDisplay();
    this.resetTeams();
    this.update();

    GameEventManager.onMsg(API.ProtoClash_ClashBattleReq, this, this.playFights);
    GameEventManager.onMsg(API.ProtoClash_ClashGetBaseInfoReq, this, this.closeAfterSeason, []);
    // The result window is open: shows the new score behind it.
    GameEventManager.on(GameEventType.GODOFWAR_SETTLEMENT_ONDISPLAY, this, this.update);
    GameEventManager.on(GameEventType.GODOFWAR_SETTLEMENT_CLOSE, this, this.closeInterface);
    GameEventManager.on(GameEventType.GODOFWAR_CHANGE_GROUP, this, this.swapTeams);
    GameEventManager.on(GameEventType.GODOFWAR_SAVE_HERO, this, this.saveHeroes);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code) => {
      if (code === API.ProtoClash_ClashBattleReq) this.setBusy(false);
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.showOwnTeams();
  }

  /** Advises the player to change the order of his teams, if he would win more fights in another order. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const powers = this.teams.map(({ shownPower }) => shownPower);
    this.orderTip.show(powers.slice(0, TEAMS), powers.slice(TEAMS));
  }

  /** Closes the window if a new season has begun, because the opponent can no longer be fought. */
  private closeAfterSeason(): void {
    const isSameSeason = !!GodOfWarData.inst.enemyInfo;
    if (isSameSeason || GodOfWarData.IS_PLAY_BATTLE_ANI) return;
    this.closeWithPopups();
    prompt(Text.SEASON_HAS_ENDED);
  }

  /** The window cannot be closed before the last fight has been shown. */
  override closeInterface(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterface();
  }

  override closeInterfaceAndRestore(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterfaceAndRestore();
  }

  override onHide(): void {
    super.onHide();
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    timer.clearAll(this);
    this.orderTip.hide();
    this.resetTeams();
  }

  /** Blocks the window while a match is requested and shown. */
  private setBusy(isBusy: boolean): void {
    const { view } = this;
    view.getChild('com_dialogmask').visible = isBusy;
    view.getChild('btn_complete').enabled = !isBusy;
    view.getChild('btn_close').visible = !isBusy;
    timer.clear(this, this.onReplyTimeout);
    if (isBusy) timer.once(REPLY_TIMEOUT_MS, this, this.onReplyTimeout);
  }

  /** No reply to the match request: lets the player try again. */
  private onReplyTimeout(): void {
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    this.setBusy(false);
  }

  /** Starts again from the saved teams, without earlier changes. */
  private resetTeams(): void {
    Object.assign(this.editedTeams, copyTeams(GodOfWarData.inst.MapHero));
  }

  /** Shows both players with their scores and grades, and their teams. */
  private update(): void {
    const { enemyInfo: enemy, selfScore } = GodOfWarData.inst;
    this.showOwnTeams();
    for (const [i, team] of this.teams.slice(TEAMS).entries()) {
      const { info: heroes, power } = enemy?.infos[i] ?? { info: [], power: 0 };
      team.setData(MAX_TEAM_HEROES, heroes);
      team.setPowerText(power);
    }

    const ownCard = this.view.getChild('com_player');
    ownCard.getChild('text_name').text = LegionData.getLegName(CharData.charName);
    ownCard.getChild('text_integral').text = pointsText(selfScore);
    PlayerHeadFrameLogic.updateHead(ownCard.getChild('com_playerhead'));
    showGrade(ownCard);

    const enemyCard = this.view.getChild('com_player2');
    const enemyScore = enemy?.score ?? 0;
    enemyCard.getChild('text_name2').text = enemy?.name ?? '';
    enemyCard.getChild('text_integral2').text = pointsText(enemyScore);
    PlayerHeadFrameLogic.showHeadOf(enemyCard.getChild('com_playerhead'), enemy?.icon);
    showGrade(enemyCard, GodOfWarData.getTemGrades(enemyScore));
  }

  private showOwnTeams(): void {
    for (const team of this.ownTeams) {
      const heroUids = (this.editedTeams[team.index]?.heros ?? []).map(Number);
      const isHero = (uid: number) => !!HeroData.getHeroByUid(uid);
      team.setData(MAX_TEAM_HEROES, heroUids.filter(isHero));
    }
  }

  // Changes to the teams, for this match only

  /** The player has dragged one team onto another. */
  private swapTeams(from: number, to: number): void {
    const { editedTeams: teams } = this;
    [teams[from], teams[to]] = [teams[to], teams[from]];
    this.showOwnTeams();
  }

  /** The player has chosen new heroes for a team. */
  private saveHeroes(uids: number[], team: number): void {
    this.editedTeams[team] = { heros: uids };
    this.showOwnTeams();
  }

  /** Removes all heroes from the three teams after the player has confirmed it. */
  private clearTeams(): void {
    const clear = () => {
      for (const { index } of this.ownTeams) this.editedTeams[index] = { heros: [] };
      this.showOwnTeams();
    };
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(Text.ASK_CLEAR_TEAMS),
      okHandler: Callback.of(null, clear),
    });
  }

  // Match

  /** Sends the player's teams into the match, if each of them is complete. */
  private startBattle(): void {
    if (!GodOfWarData.isStart()) {
      this.closeInterface();
      prompt(Text.SEASON_HAS_ENDED);
      return;
    }
    if (!GodOfWarData.inst.checkTeamNum()) return;
    const teams = this.ownTeams.map(({ index }) => this.editedTeams[index].heros);
    const isSent = GodOfWarLogic.sendClashBattleReq(teamsText(teams));
    this.setBusy(isSent);
  }

  /**
   * The server has decided the match: plays its three fights, then opens the result window. `winValid` has a 1 for each
   * fight that the player has won.
   */
  private playFights({ winValid: results, addScore }: Battle): void {
    // If the connection was lost after the request, `GodOfWarLogic` has cleared this flag: set it again while the
    // fights are shown.
    GodOfWarData.IS_PLAY_BATTLE_ANI = true;
    this.setBusy(true);
    timer.clear(this, this.onReplyTimeout);
    const victories = results.map((result) => result === 1);
    playMatch(this.view, this.teams, victories, () => this.showResult(addScore));
  }

  /** Opens the result window after the last fight. This window closes together with it. */
  private showResult(scoreChange: number): void {
    const { inst } = GodOfWarData;
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    this.setBusy(false);
    // The match is over: the next one needs a new opponent.
    this.view.getChild('btn_complete').enabled = false;
    // After many matches in a day, a further one counts less.
    const hasFoughtMany = inst.challengeTimes >= numberSetting(Setting.MANY_MATCHES);
    openPanel(P.GODOFWAR_SETTLEMENT, {
      changeValue: scoreChange,
      style: hasFoughtMany ? SettlementStyle.EXTRA_MATCH : SettlementStyle.MATCH,
      defeatStrongWithWeak: scoreChange > 0 && inst.getselfPower() < inst.enemyPower3team,
    });
  }
}
