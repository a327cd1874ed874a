/*
 * Shows up to five pairs of teams, the player's against those of an office holder, and lets the
 * player reorder his own before he sends a challenge. onDisplay takes the city and office from the
 * record, looks up the holder and his stored defence, and draws the rows. The challenge locks the
 * window until an event arrives: an outcome plays the fights one after another and then opens the
 * victory or defeat window, while an error or a new holder unlocks it. The flag IS_PLAY_BATTLE_ANI
 * in GodOfWarData marks running fights and blocks closing.
 */
import { explain } from '../core/explain';
import { battleRands } from '../battle/rules';
import { BattleData } from '../battle/sim/BattleData';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroTeamLogic } from '../hero/teams/HeroTeamLogic';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { Reply } from '../proto/Proto';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { teamName } from '../ui/widgets/teamName';
import { type Seat, seatIn } from '../worldmap/offices/officeRules';
import { type Defence, readDefence } from '../worldmap/offices/teams';
import { isPostWon, OfficeAction, readOutcome, teamsFor } from '../worldmap/seatRules';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarMatchEndCom } from './GodOfWarMatchEndCom';
import type { WMapCityOfficerBattleData } from './WMapCityOfficerBattleData';
import { SettlementStyle, SettlementType } from './GodOfWarSettlementData';

type Pair = UiOf<'Arena/office_pair'>;

const { COMBAT_TYPE_OFFICER: BATTLE_TYPE } = BattleType;
const HELP_TEXT = 9900230;
const NEW_HOLDER_TEXT = 1106085;
const ROWS = [1, 2, 3, 4, 5] as const;
const HEROES_PER_TEAM = 5;
const MIN_TEAMS_FOR_NARROW = 4;
const NARROW_SCALE = 0.7;
/** Milliseconds between two fights, and until the window can be closed if no reply comes. */
const MS_BETWEEN_FIGHTS = 1000;
const MS_UNTIL_CLOSABLE = 3000;

/**
 * Challenge for a city office (a player's official post in a city): the player's teams opposite those of the holder,
 * and their fights.
 */
export class WMapCityOfficerBattle extends QF_Dialog<'Arena/CityOfficerrrangment'> {
  private record!: WMapCityOfficerBattleData;
  /**
   * Five rows exist from the constructor on; the first nTeamNum of them are visible.
   */
  private readonly rows: { pair: Pair; own: GodOfWarMatchEndCom; enemy: GodOfWarMatchEndCom }[];
  private nTeamNum = 0;
  /**
   * The index is the row and the value the number of the player's team that fights there, from 1:
   * [2, 1, 3] puts his second team in the first row.
   */
  private aryGroup: number[] = [];
  /**
   * Defending teams by row. The list may be shorter than nTeamNum; showTeams then uses a team
   * without heroes and with power 0.
   */
  private enemies: Defence[] = [];
  /**
   * The holder of the city office whom the window shows. The challenge names him: the server refuses it if another
   * player has the office now.
   */
  private officeHolder: Seat | undefined;

  constructor() {
    super('Arena/CityOfficerrrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.GOD_OF_WAR_MATCH_BG;
    this.fillScreen(view.getChild('lod_bg'));
    this.rows = ROWS.map((number) => {
      const pair = view.getChild(`com_team${number}`);
      // Must stay a function: this.rows is not assigned yet while map runs, and nTeamNum is known
      // only when the window is displayed.
      const others = () => this.rows.slice(0, this.nTeamNum).map(({ own }) => own);
      return {
        pair,
        own: new GodOfWarMatchEndCom(pair.getChild('com_self'), number, true, BATTLE_TYPE, others),
        enemy: new GodOfWarMatchEndCom(pair.getChild('com_enemy'), number, false, BATTLE_TYPE),
      };
    });
    view.getChild('btn_complete').onClick(this, this.challenge);
    for (const name of ['btn_close', 'btn_close_2'] as const)
      view.getChild(name).onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  override onDisplay(record: WMapCityOfficerBattleData): boolean {
    // A return to the window relies on the record of the earlier display, so it fails if there was
    // none. A fresh opening needs both the city and the office row.
    if (record.isBack() ? !this.record : !record.CityTm || !record.OfficerTm) return false;
    super.onDisplay(record);
    guideDone();
    if (!record.isBack()) {
      this.record = record;
      // A copy, because swapTeams changes this array in place and the record should keep its own
      // order. On a return the block is skipped, so the player's swaps survive.
      this.aryGroup = [...record.aryGropu];
      this.nTeamNum = teamsFor(record.OfficerTm!);
    }
    this.setBusy(false);
    this.view.setPage('c_team', this.nTeamNum - 1);
    // Looked up anew on each display, and before showHeads and showTeams, which both read it.
    this.officeHolder = seatIn(this.cityId, this.record.CityIndex);
    this.showHeads();
    // City ids count from 1 and this array from 0, so city 7 is at index 6. Without details, the
    // empty strings below take the place of the defence and health texts.
    const details = ManageBasis.CityData.CityInfos[this.cityId - 1]?.[this.record.CityIndex];
    this.enemies = readDefence(details?.initHeroStr ?? '');
    const health = ManageBasis.classes.CityData.heroHpStrToInfo(details?.heroHpStr ?? '');
    for (const { enemy } of this.rows) enemy.setEnemyHp(health);
    this.showTeams(true);
    GameEventManager.on(E.OFFICER_BATTLE_RESULT, this, this.playFights);
    GameEventManager.on(E.OFFICER_BATTLE_NEED_UPDATE, this, this.onHolderChanged);
    GameEventManager.on(E.OFFICER_CITYPOS_ERROR, this, this.allowRetry);
    GameEventManager.on(E.GODOFWAR_CHANGE_GROUP, this, this.swapTeams);
    GameEventManager.on(E.GODOFWAR_SETTLEMENT_CLOSE, this, this.closeInterface);
    GameEventManager.on(E.PANEL_HIDE_SUCCESS, this, this.onPanelClosed);
    return true;
  }

  /**
   * If the outcome is not among the missed replies, the challenge was lost with the connection and can be sent again.
   */
  override socketReconnect(): void {
    Requests.afterMissed(() => !GodOfWarData.IS_PLAY_BATTLE_ANI && this.allowRetry());
  }

  override onHide(): void {
    super.onHide();
    // The flag is shared outside this window. If it stayed set, the close functions would do
    // nothing the next time the window opens.
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    timer.clearAll(this);
    for (const { pair } of this.rows)
      for (const name of ['ani_in1', 'ani_in2', 'ani_fight1', 'ani_fight2'] as const) pair.getTransition(name).stop();
  }

  /** The window cannot be closed before the last fight has been shown. */
  override closeInterface(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterface();
  }

  override closeInterfaceAndRestore(): void {
    if (!GodOfWarData.IS_PLAY_BATTLE_ANI) super.closeInterfaceAndRestore();
  }

  private get cityId(): number {
    return this.record.CityTm!.id;
  }

  private setBusy(isBusy: boolean): void {
    this.view.getChild('com_dialogmask').visible = isBusy;
    this.showClose(!isBusy);
  }

  /**
   * Separate from setBusy, so that the timer in challenge can bring back the close button while
   * the mask stays. isSmallGame decides which of the two buttons appears.
   */
  private showClose(isShown: boolean): void {
    const small = CharData.isSmallGame();
    this.view.getChild('btn_close').visible = isShown && !small;
    this.view.getChild('btn_close_2').visible = isShown && small;
  }

  private showHeads(): void {
    const { view, officeHolder: seat } = this;
    const legion = LegionData.getLegionSimpleInfo(LegionData.inst.legionID);
    view.getChild('text_name1').text = ComFunConfig.getCrossName(legion?.strIconName ?? '');
    PlayerHeadFrameLogic.updateHead(view.getChild('com_head1'));
    view.getChild('text_name2').text = seat?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_head2'), seat?.iconStr);
  }

  private teamOf(number: number): number[] {
    // Teams are stored as hero uids joined by commas, under 1000 times the battle type plus the
    // team number. Empty places are dropped: "12,0,15" gives [12, 15], and a team that was never
    // stored gives an empty list.
    return (HeroTeamLogic.inst.m_aryTeam[1000 * BATTLE_TYPE + number] ?? '')
      .split(',')
      .map(Number)
      .filter((uid) => uid > 0);
  }

  /**
   * With isEntry the rows are also scaled and play their entry animation; after a swap only their
   * contents are redrawn.
   */
  private showTeams(isEntry: boolean): void {
    const isNarrow = this.nTeamNum >= MIN_TEAMS_FOR_NARROW;
    this.rows.forEach(({ pair, own, enemy }, row) => {
      pair.visible = row < this.nTeamNum;
      if (!pair.visible) return;
      const scale = isNarrow ? NARROW_SCALE : 1;
      if (isEntry) for (const child of (pair as UiComponent).children) child.setScale(scale, scale);
      const { heroes, power } = this.enemies[row] ?? { heroes: [], power: 0 };
      // The first teamhide rows are the visible ones: with a value of 2, rows 0 and 1 are shown
      // and the rest hidden. A holder with fake 1 has all his teams shown.
      const isKnown = this.officeHolder?.fake === 1 || row < this.record.OfficerTm!.teamhide;
      enemy.setHide(!isKnown);
      if (isKnown) {
        enemy.setData(HEROES_PER_TEAM, heroes);
        enemy.setPowerText(power);
      }
      pair.getChild('title1').text = teamName(this.aryGroup[row] - 1);
      pair.getChild('title2').text = teamName(row);
      own.setData(HEROES_PER_TEAM, this.teamOf(this.aryGroup[row]));
      // A hidden team's power is passed as 0, so the player's side does not receive the real
      // number.
      own.setEnemyPower(isKnown ? power : 0);
      own.clearState();
      enemy.clearState();
      if (isEntry) pair.getTransition(isNarrow ? 'ani_in2' : 'ani_in1').play();
    });
  }

  private swapTeams(from: number, to: number): void {
    // Both positions count from 1. With [1, 2, 3], a swap of 1 and 3 gives [3, 2, 1].
    const { aryGroup } = this;
    [aryGroup[from - 1], aryGroup[to - 1]] = [aryGroup[to - 1], aryGroup[from - 1]];
    this.showTeams(false);
  }

  private challenge(): void {
    // The uid is -1 both for an office without a holder and for a holder with fake 1.
    const holderUid = this.officeHolder?.fake === 1 ? -1 : (this.officeHolder?.playerUid ?? -1);
    const { CityLogic } = ManageBasis.classes;
    // Team order and holder travel in one text: teams 2, 1, 3 against player 501 give "2,1,3|501".
    const teams = `${this.aryGroup.join()}|${holderUid}`;
    CityLogic.sendCityPosCommon(OfficeAction.CHALLENGE, this.cityId, this.record.CityIndex, teams);
    this.setBusy(true);
    // Only the close button returns after this time; the mask stays until allowRetry. If fights
    // are already running by then, the button appears but closing is still refused.
    timer.once(MS_UNTIL_CLOSABLE, this, this.showClose, [true]);
  }

  // Fights

  private playFights({ type, batResult }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type !== OfficeAction.OUTCOME) return;
    const { attacker, fights } = readOutcome(batResult);
    // Outcomes of other players' challenges are ignored.
    if (attacker !== CharData.playerUid) return;
    GodOfWarData.IS_PLAY_BATTLE_ANI = true;
    // A row without a fight keeps its time slot. With three entries the rows start at 0, 1000 and
    // 2000 ms, and the result follows at 3000 ms.
    fights.forEach((fight, row) => {
      if (fight) timer.once(MS_BETWEEN_FIGHTS * row, this.rows[row], () => this.playFight(row, fight.isWon));
    });
    timer.once(MS_BETWEEN_FIGHTS * fights.length, this, this.showResult, [isPostWon(fights)]);
  }

  private playFight(row: number, isWon: boolean): void {
    // The fight timers belong to the row objects, so clearAll(this) in onHide does not remove
    // them. This check stops those that fire after the window has left the stage.
    if (!this.onStage) return;
    const { pair, own, enemy } = this.rows[row];
    const clash = pair.getChild('ani_fight');
    const moves = pair.getTransition(this.nTeamNum >= MIN_TEAMS_FOR_NARROW ? 'ani_fight2' : 'ani_fight1');
    // The clash effect starts where the transition reaches its label "ani"; the results appear
    // only when the transition has finished.
    moves.setHook('ani', Callback.of(clash, clash.playOnce));
    moves.play(
      Callback.of(null, () => {
        own.setBattleResult(isWon);
        enemy.setBattleResult(!isWon);
      }),
    );
  }

  private showResult(isWon: boolean): void {
    // Cleared before the next window opens, because closing that window leads to closeInterface
    // here, which does nothing while the flag is set.
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    const { CityTm: cityTm, OfficerTm: officerTm } = this.record;
    if (isWon)
      openPanel(
        P.GODOFWAR_SETTLEMENT,
        { type: SettlementType.OFFICER, style: SettlementStyle.WON, cityTm, officerTm },
        thenGuideDone(),
      );
    else openPanel(P.BATTLE_LOSE, { data: this.lostBattle() }, thenGuideDone());
  }

  /** Battle data for the defeat window, which bases its advice on the player's first team. */
  private lostBattle(): BattleData {
    const atkInfos = this.teamOf(this.aryGroup[0]).flatMap((uid, i) => {
      const hero = HeroData.getHeroByUid(uid);
      // A hero who is no longer found is left out, but the others keep their positions: if the
      // second of three is missing, the rest have 1 and 3.
      if (!hero) return [];
      const { id: defId, lv, star, rank, strength: power } = hero;
      const props = { atk: 1, def: 1, maxhp: 1, hp: 1 };
      return [{ pos: i + 1, heroInfo: { heroUid: String(uid), defId, lv, star, rank, power, props, skill: {} } }];
    });
    const battle = new BattleData();
    battle.data = {
      type: BATTLE_TYPE,
      instId: 0,
      mapId: 1,
      rands: battleRands(String(this.cityId)),
      atkInfos,
      defInfos: [],
      atkBaseArr: [{ playerUid: String(CharData.playerUid), isPlayer: 1 }],
      defBaseArr: [],
      mask: '',
      battleStr: '',
      limitif: 0,
      oriPlayer: String(CharData.playerUid),
    };
    return battle;
  }

  private onPanelClosed({ panelID }: ComponentBasis): void {
    // The event also reports other panels. After a victory, the settlement's own close event
    // closes this window instead.
    if (panelID !== P.BATTLE_LOSE) return;
    guideDone();
    this.closeInterface();
  }

  /** Lets the player change his teams and try again. */
  private allowRetry(): void {
    GodOfWarData.IS_PLAY_BATTLE_ANI = false;
    // Otherwise a quick second challenge would get its close button too early: a retry after 2
    // seconds would show it 1 second later, from the first timer.
    timer.clear(this, this.showClose);
    this.setBusy(false);
  }

  private onHolderChanged(): void {
    // Must come before closeInterface, which would be ignored while the flag for running fights is
    // set.
    this.allowRetry();
    prompt(NEW_HOLDER_TEXT);
    this.closeInterface();
  }
}
