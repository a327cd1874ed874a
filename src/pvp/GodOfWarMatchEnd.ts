/*
 * Lets the player arrange his teams for one match, sends them and plays the fights that come back.
 * Opening copies the saved teams into the working copy in `CommonBattleTeamData`; drags, the team
 * window and the clear button change that copy only. Starting a match locks the window until a
 * reply, a failure or a timeout. The reply plays one transition per fight, and the end of the last
 * one opens the settlement, whose closing closes this window too. The static flag
 * `IS_PLAY_BATTLE_ANI` blocks closing in the meantime.
 */
import { explain } from '../core/explain';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { CommonBattleTeamData } from '../hero/teams/CommonBattleTeamData';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { GodOfWarMatchEndCom } from './GodOfWarMatchEndCom';
import { TEAMS, teamsText } from './godOfWarRules';
import { showGrade } from './gradePictures';
import { hasBetterOrder } from './teamOrder';
import { SettlementStyle } from './GodOfWarSettlementData';
import { MessageBoxKind } from '../core/MessageBoxKind';

type Battle = Reply<'ProtoClash_ClashBattleReq'>;

const { API } = Proto;
const HEROES_PER_TEAM = 5;
const ORDER_TIP_TEXT = 105690;
const HELP_TEXT = 9900158;
const ADVISER_HERO = 1023;
const REPLY_TIMEOUT_MS = 15_000;

/** The player's three teams opposite those of the opponent, and the fights between them. */
export class GodOfWarMatchEnd extends QF_Dialog<'Arena/GodArrangment'> {
  private readonly teams: GodOfWarMatchEndCom[];

  constructor() {
    super('Arena/GodArrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.GOD_OF_WAR_MATCH_BG;
    this.fillScreen(view.getChild('lod_bg'));
    // Own teams come first, then the opponent's in the same order. The own teams are passed as a
    // function because `this.teams` is not assigned until this `map` has finished; a team asks for
    // them only when a drag ends.
    this.teams = [0, 1, 2, 3, 4, 5].map(
      (index) =>
        new GodOfWarMatchEndCom(
          view.getChild(`com_team_${index}` as 'com_team_0'),
          index,
          index < TEAMS,
          undefined,
          () => this.ownTeams,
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

  /**
   * This object is shared with `checkTeamNum`, which therefore judges the edited teams and not the
   * saved ones in `MapHero`.
   */
  private get editedTeams() {
    return CommonBattleTeamData.inst.tem_MapHero;
  }

  override onDisplay(): boolean {
    if (!GodOfWarData.isStart() || !GodOfWarData.inst.enemyInfo) return false;
    super.onDisplay();
    // Also enables the start button again, which `showResult` leaves disabled after a match.
    this.setBusy(false);
    for (const team of this.teams) team.onDisplay();
    // Has to run before `update`, which draws the own teams from the working copy.
    this.resetTeams();
    this.update();
    GameEventManager.onMsg(API.ProtoClash_ClashBattleReq, this, this.playFights);
    GameEventManager.onMsg(API.ProtoClash_ClashGetBaseInfoReq, this, this.closeAfterSeason, []);
    GameEventManager.on(GameEventType.GODOFWAR_SETTLEMENT_ONDISPLAY, this, this.update);
    GameEventManager.on(GameEventType.GODOFWAR_SETTLEMENT_CLOSE, this, this.closeInterface);
    GameEventManager.on(GameEventType.GODOFWAR_CHANGE_GROUP, this, this.swapTeams);
    GameEventManager.on(GameEventType.GODOFWAR_SAVE_HERO, this, this.saveHeroes);
    // Failures of other requests must not unlock the window while a match request is still
    // waiting.
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code) => {
      if (code === API.ProtoClash_ClashBattleReq) this.setBusy(false);
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.showOwnTeams();
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    // The powers are known here because `update` has already filled the teams in `onDisplay`.
    const powers = this.teams.map(({ shownPower }) => shownPower);
    const key = SysGameConfig.GAME_STORAGE_GOD_OF_WAR_TEAM_TIP;
    if (SysGameConfig.GUIDE_ONGOING || GameLocalStorage.getItem(key)) return;
    if (!hasBetterOrder(powers.slice(0, TEAMS), powers.slice(TEAMS))) return;
    // Stored only once the tip is really shown: a match without a better order, or one during the
    // guide, leaves the tip for a later match.
    GameLocalStorage.setItem(key, '1');
    this.view.getChild('finger').visible = true;
    this.view.getTransition('ani_finger').play(undefined, -1);
    openPanel(P.GUIDE_DIALOG_TALK, {
      heroid: ADVISER_HERO,
      side: 1,
      talk: TemplateReader.getLanguageById(ORDER_TIP_TEXT),
      isNeedClosk: true,
      successCallback: Callback.of(this, this.hideFinger),
    });
  }

  private closeAfterSeason(): void {
    // `GodOfWarData.init` drops the opponent only when the season number changes, so a reply
    // within the same season ends here. Fights being shown are not interrupted either.
    if (GodOfWarData.inst.enemyInfo || GodOfWarData.IS_PLAY_BATTLE_ANI) return;
    this.closeWithPopups();
    prompt(Text.SEASON_HAS_ENDED);
  }

  /** The window cannot be closed before the last fight has been shown. */
  override closeInterface(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterface();
  }

  /**
   * The close button comes through here and not through `closeInterface`, so the same guard is
   * needed twice.
   */
  override closeInterfaceAndRestore(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterfaceAndRestore();
  }

  override onHide(): void {
    super.onHide();
    // The flag is static and outlives the window. Left set, it would keep the window from being
    // closed the next time.
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    timer.clearAll(this);
    this.hideFinger();
    this.resetTeams();
  }

  private hideFinger(): void {
    this.view.getTransition('ani_finger').stop();
    this.view.getChild('finger').visible = false;
  }

  private setBusy(isBusy: boolean): void {
    const { view } = this;
    view.getChild('com_dialogmask').visible = isBusy;
    view.getChild('btn_complete').enabled = !isBusy;
    view.getChild('btn_close').visible = !isBusy;
    // Clearing first means that at most one timeout is pending, and that a repeated call with true
    // starts the full wait again.
    timer.clear(this, this.onReplyTimeout);
    if (isBusy) timer.once(REPLY_TIMEOUT_MS, this, this.onReplyTimeout);
  }

  /** No reply to the match request: lets the player try again. */
  private onReplyTimeout(): void {
    // With the flag still set, both close methods would go on refusing although the mask is gone.
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    this.setBusy(false);
  }

  private resetTeams(): void {
    for (const [index, { heros }] of Object.entries(GodOfWarData.inst.MapHero))
      this.editedTeams[Number(index)] = { heros: [...heros] };
  }

  private update(): void {
    const { view } = this;
    const { enemyInfo, selfScore } = GodOfWarData.inst;
    this.showOwnTeams();
    for (const [i, team] of this.teams.slice(TEAMS).entries()) {
      // An opponent with fewer teams gets empty ones with power 0. `setData` works out the power
      // only for own teams, so the opponent's has to be set separately.
      const { info, power } = enemyInfo?.infos[i] ?? { info: [], power: 0 };
      team.setData(HEROES_PER_TEAM, info);
      team.setPowerText(power);
    }
    const ownCard = view.getChild('com_player');
    const enemyCard = view.getChild('com_player2');
    ownCard.getChild('text_name').text = LegionData.getLegName(CharData.charName);
    enemyCard.getChild('text_name2').text = enemyInfo?.name ?? '';
    ownCard.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.MATCH_POINTS, selfScore);
    enemyCard.getChild('text_integral2').text = TemplateReader.getLanguageById2(
      Text.MATCH_POINTS,
      enemyInfo?.score ?? 0,
    );
    PlayerHeadFrameLogic.updateHead(ownCard.getChild('com_playerhead'));
    PlayerHeadFrameLogic.showHeadOf(enemyCard.getChild('com_playerhead'), enemyInfo?.icon);
    showGrade(ownCard);
    showGrade(enemyCard, GodOfWarData.getTemGrades(enemyInfo?.score ?? 0));
  }

  /**
   * Uids without a hero are left out and the others move up: if -1 finds no hero, [11, -1, 12] is
   * drawn as 11, 12 and three empty places. The working copy itself keeps its gaps.
   */
  private showOwnTeams(): void {
    for (const team of this.ownTeams)
      team.setData(
        HEROES_PER_TEAM,
        (this.editedTeams[team.index]?.heros ?? []).map(Number).filter((uid) => HeroData.getHeroByUid(uid)),
      );
  }

  // Changes to the teams, for this match only

  private swapTeams(from: number, to: number): void {
    // Only the hero lists change places. After dragging team 0 onto team 2, both views stand where
    // they were, with each other's heroes and newly added-up powers.
    const { editedTeams: working } = this;
    [working[from], working[to]] = [working[to], working[from]];
    this.showOwnTeams();
  }

  private saveHeroes(uids: number[], team: number): void {
    this.editedTeams[team] = { heros: uids };
    this.showOwnTeams();
  }

  private clearTeams(): void {
    // Runs only after the player confirms. The saved teams stay as they are, so `resetTeams` can
    // bring them back.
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

  private startBattle(): void {
    // The season can end while the window is open, so the check made in `onDisplay` is not enough.
    if (!GodOfWarData.isStart()) {
      this.closeInterface();
      prompt(Text.SEASON_HAS_ENDED);
      return;
    }
    if (!GodOfWarData.inst.checkTeamNum()) return;
    const text = teamsText(this.ownTeams.map(({ index }) => this.editedTeams[index].heros));
    // The window locks only if the call returns true; otherwise the player can press the button
    // again at once.
    this.setBusy(GodOfWarLogic.sendClashBattleReq(text));
  }

  private playFights({ winValid, addScore }: Battle): void {
    // If the connection was lost after the request, `GodOfWarLogic` has cleared this flag: set it again while the
    // fights are shown.
    GodOfWarData.IS_PLAY_BATTLE_ANI = true;
    this.setBusy(true);
    // `setBusy` has just started the reply timeout. Left running, it would unlock the window in
    // the middle of fights that last longer than 15 seconds.
    timer.clear(this, this.onReplyTimeout);
    // All transitions start together, and the one with the highest number opens the result, so it
    // has to be the last to finish.
    for (const [i, result] of winValid.entries()) {
      const fight = this.view.getTransition(`ani_fight${i + 1}` as 'ani_fight1');
      fight.setHook('ani', Callback.of(this, this.playClash, [i + 1], false));
      fight.play(
        Callback.of(this, () => {
          // A result of 1 is a win for the own team. With three teams a side, fight 1 marks own
          // team 1 and opposing team 4, one as winner and the other as loser.
          this.teams[i].setBattleResult(result === 1);
          this.teams[TEAMS + i].setBattleResult(result !== 1);
          if (i === winValid.length - 1) this.showResult(addScore);
        }),
      );
    }
    // Without fights no transition would ever end, and the window would stay locked.
    if (!winValid.length) this.showResult(addScore);
  }

  private playClash(pair: number): void {
    const clip = this.view.getChild('ani_fight');
    const place = this.view.getChild(`ani${pair}` as 'ani1');
    // Centres the one clip that the pairs share on the marker: a marker at x 300 and a clip 120
    // wide give x 240.
    clip.setXY(place.x - clip.width / 2, place.y - clip.height / 2);
    clip.playOnce();
  }

  private showResult(changeValue: number): void {
    const { inst } = GodOfWarData;
    // Must be cleared before the settlement opens, since closing that calls `closeInterface`,
    // which refuses while the flag is set.
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    this.setBusy(false);
    // Comes after `setBusy(false)`, which enables the button: this opponent cannot be fought again
    // from the open window.
    this.view.getChild('btn_complete').enabled = false;
    // The upset needs both a gain in score and strictly less power: 900 against 1000 with 12
    // points counts, but equal power or a change of 0 does not.
    openPanel(P.GODOFWAR_SETTLEMENT, {
      changeValue,
      style:
        inst.challengeTimes >= numberSetting(Setting.MANY_MATCHES)
          ? SettlementStyle.EXTRA_MATCH
          : SettlementStyle.MATCH,
      defeatStrongWithWeak: changeValue > 0 && inst.getselfPower() < inst.enemyPower3team,
    });
  }
}
