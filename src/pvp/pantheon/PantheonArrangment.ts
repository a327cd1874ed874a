import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import { HeroData } from '../../hero/heroes/HeroData';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { unknownPlayers, showSelf } from '../duelists';
import { HeroFigures } from '../HeroFigures';
import { MatchShow } from '../MatchShow';
import type { PantheonArrangmentData } from '../panelData';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { SettlementStyle, SettlementType } from '../godOfWar/GodOfWarSettlementData';
import { ownHeroSlot } from '../heroSlots';

const { API } = Proto;
/** Setting: by how many per cent the player's team may be weaker than the opponent's before a warning is shown. */
const WEAKER_WARNING_SETTING = 713017;
const FIGURE_SCALE = 1.5;

/** Pages of the controller `c_armyTeam`. */
enum Phase {
  SEARCH,
  FIGHT,
}

/** Pages of the controller `c_result`. */
enum Outcome {
  NONE,
  WON,
  LOST,
}

/**
 * A duel in the pantheon:
 * 1. `playSearch` plays the search for the opponent, and then shows the button that starts the fight.
 * 2. The player taps this button, and the server decides the duel.
 * 3. The reply calls `playFight`, which plays the fight, marks winner and loser, and opens the result window.
 */
export class PantheonArrangment extends QF_Dialog<'Arena/PantheonArrangment'> {
  private opponent!: NonNullable<PantheonArrangmentData['resp']>;
  /** Whether the player has started the fight, see `setFightStarted`. */
  private isFightStarted = false;
  private readonly figures = new HeroFigures(FIGURE_SCALE);
  private readonly match: MatchShow;

  constructor() {
    super('Arena/PantheonArrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.SPORTSINFOBG;
    this.fillScreen(view.getChild('lod_bg'));
    view.getChild('btn_challenge').onClick(this, () => this.setFightStarted(PantheonLogic.sendBattleReq()));
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);

    // Swords clash when the opponent has been found (label "ee" of the search), and in the fight (label "aa").
    const search = view.getTransition('ani_matching');
    this.match = new MatchShow(view.getChild('lst_chanllenge'), search, this.figures);
    const playClash = (name: 'ani_fight' | 'ani_fight2') => view.getChild(name).playOnce();
    search.setHook('ee', Callback.of(null, playClash, ['ani_fight2'], false));
    view.getTransition('ani_battle').setHook('aa', Callback.of(null, playClash, ['ani_fight'], false));
  }

  /** Each duel can be fought only once: disables the button while the fight is decided and shown. */
  private setFightStarted(isStarted: boolean): void {
    this.isFightStarted = isStarted;
    this.view.getChild('btn_challenge').enabled = !isStarted;
  }

  /** Shows both teams, and the search for the opponent. The fight button appears when he has been found. */
  override onDisplay({ resp: opponent }: PantheonArrangmentData): boolean {
    if (!opponent) return false;
    super.onDisplay();
    this.opponent = opponent;
    const { view } = this;
    view.setPage('c_armyTeam', Phase.SEARCH);
    view.getChild('com_player').setPage('c_result', Outcome.NONE);
    this.setFightStarted(false);
    view.getChild('ani_fight').visible = view.getChild('ani_fight2').visible = false;

    // Shows the opponent's power, with a warning if the player's team is much weaker.
    const power = num(opponent.power);
    const smallestShare = 1 - numberSetting(WEAKER_WARNING_SETTING) / 100;
    view.getChild('text_powerR').text = ComFunConfig.frameValue2(power);
    view.getChild('text_power_tips').visible = PantheonData.inst.getMyPower() / power < smallestShare;
    this.showTeams();
    this.showScore();
    this.playSearch();

    GameEventManager.onMsg(API.ProtoTemple_TempleBattleReq, this, this.playFight);
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleRankInfoReq, this, this.showScore, []);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.closeWithTemple);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === API.ProtoTemple_TempleBattleReq) this.setFightStarted(false);
    });
    return true;
  }

  /** Shows the heroes of the player and those of the opponent. */
  private showTeams(): void {
    const ownHeroes = PantheonData.inst.heroIdArr.flatMap((id) => HeroData.getHeroById(id) ?? []);
    const enemyHeroes = this.opponent.info.map(({ heroId, heroLv, heroStar, heroQuality }) => ({
      type: ComSlot.HERO,
      itemID: heroId,
      itemValue: heroLv,
      star: heroStar,
      potential: heroQuality,
    }));
    fillTeam(this.view.getChild('lst_heroL'), ownHeroes.map(ownHeroSlot));
    fillTeam(this.view.getChild('lst_heroR'), enemyHeroes);
  }

  /** Shows the player's score and power. */
  private showScore(): void {
    const { inst } = PantheonData;
    showSelf(this.view.getChild('com_player'), this.figures, pointsText(inst.getMyCurrScore()), inst.getMyPower());
    this.view.getChild('text_powerL').text = ComFunConfig.frameValue2(inst.getMyPower());
  }

  /** Plays the search for the opponent, then shows the button that starts the fight. */
  private playSearch(): void {
    const { view } = this;
    const { name, factionUid, icon, score, power, showAnimation } = this.opponent;
    const shownPower = ComFunConfig.frameValue2(num(power));
    const opponent = { name, factionUid, icon, power: shownPower, score: pointsText(score) };
    view.getTransition('ani_matching2').repeat();
    const showFightButton = () => {
      view.getTransition('ani_matching2').stop();
      view.setPage('c_armyTeam', Phase.FIGHT);
    };
    this.match.play([...unknownPlayers(), opponent], { showsSearch: showAnimation, onFound: showFightButton });
  }

  /** Closes the window if the temple closes before the player has started the fight. Called every second. */
  private closeWithTemple(): void {
    if (this.isFightStarted || !PantheonData.inst.getPantheonEnd()) return;
    this.closeWithPopups();
    prompt(Text.IS_OVER);
  }

  /** The server has decided the duel: plays the fight, marks winner and loser, and opens the result window. */
  private playFight(reply: Reply<'ProtoTemple_TempleBattleReq'>): void {
    const { winValid, addScore: scoreChange, addRank: placesGained } = reply;
    // If the connection was lost after the request, `REQUEST_FAILED` has allowed another fight.
    this.setFightStarted(true);
    const showResult = () => {
      const isWon = winValid === 1;
      this.view.getChild('com_player').setPage('c_result', isWon ? Outcome.WON : Outcome.LOST);
      this.match.showResult(isWon ? Outcome.LOST : Outcome.WON);

      const score = PantheonData.inst.getMyCurrScore();
      const place = PantheonData.inst.getMyCurrRank();
      openPanel(P.GODOFWAR_SETTLEMENT, {
        type: SettlementType.PANTHEON,
        style: scoreChange > 0 ? SettlementStyle.WON : SettlementStyle.LOST,
        scoreOld: score - scoreChange,
        score,
        changeValue: scoreChange,
        // 0 for a player who had no place, because `placesGained` is then the new place with a minus.
        rankOld: place + placesGained,
        rank: place,
        // The duel window closes together with the result window.
        cHandler: Callback.of(this, this.closeInterface),
      });
    };
    this.view.getTransition('ani_battle').play(Callback.of(this, showResult));
  }

  /** Returns to the window of today's temple. */
  override onHide(): void {
    super.onHide();
    const { view } = this;
    this.match.stop();
    for (const name of ['ani_matching2', 'ani_battle'] as const) view.getTransition(name).stop();
    this.figures.clear();
    if (!ManageBasis.PanelManage.IsPanelShow(P.PANTHEON_INSIDE))
      openPanel(P.PANTHEON_INSIDE, { tab: PantheonData.inst.templeId });
  }
}

const pointsText = (score: number | string) => TemplateReader.getLanguageById2(Text.PLAIN_POINTS, score || '--');

function fillTeam(list: UiList<UiOf<'Arena/fighter'>>, heroes: Parameters<typeof ComSlot.createEx>[1][]): void {
  list.itemRenderer = (index: number, cell: UiOf<'Arena/fighter'>) =>
    ComSlot.createEx(cell.getChild('slot'), heroes[index]);
  list.numItems = heroes.length;
}
