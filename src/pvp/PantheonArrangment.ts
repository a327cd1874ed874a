/*
 * Stages one duel, from the search for an opponent to the result. onDisplay stores the given
 * reply, draws both teams and starts the search animation in MatchShow. The challenge button sends
 * the battle request, whose reply makes playFight run the battle animation and then open the
 * settlement. The enabled state of that button also serves as the record of whether a fight is
 * under way, so the handlers for failed requests and for the closing temple depend on it. Hiding
 * the window stops the animations and leads back to the temple's own window.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { unknownPlayers, showSelf } from './duelists';
import { HeroFigures } from './HeroFigures';
import { MatchShow } from './MatchShow';
import type { PantheonArrangmentData } from './panelData';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { SettlementStyle, SettlementType } from './GodOfWarSettlementData';

const { API } = Proto;
/** Setting: by how many per cent the player's team may be weaker than the opponent's before a warning is shown. */
const WEAKER_WARNING_SETTING = 713017;
/**
 * Pages of the controller c_result. Page 0, set in onDisplay, stands for a duel without a result
 * so far.
 */
const WON = 1;
const LOST = 2;

/** A duel in the pantheon: search animation, both teams, and the button that starts the fight. */
export class PantheonArrangment extends QF_Dialog<'Arena/PantheonArrangment'> {
  /**
   * Set by onDisplay before anything is drawn. showTeams reads the opponent's heroes from it, so
   * it must not run earlier.
   */
  private resp!: NonNullable<PantheonArrangmentData['resp']>;
  /**
   * Shared by the candidates in MatchShow and the player's own figure, so one clear in onHide
   * covers both.
   */
  private readonly figures = new HeroFigures(1.5);
  private readonly match: MatchShow;

  constructor() {
    super('Arena/PantheonArrangment');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.SPORTSINFOBG;
    this.fillScreen(view.getChild('lod_bg'));
    const passing = view.getTransition('ani_matching');
    this.match = new MatchShow(view.getChild('lst_chanllenge'), passing, this.figures);
    // MatchShow hooks the labels aa to dd of this same animation for its scrolling. This one adds
    // ee, so the clash plays as part of the search.
    passing.setHook('ee', Callback.of(this, this.playClash, ['ani_fight2'], false));
    view.getTransition('ani_battle').setHook('aa', Callback.of(this, this.playClash, ['ani_fight'], false));
    // The button is disabled only if sendBattleReq returns a true value. Otherwise it stays
    // enabled and the player can try again.
    view.getChild('btn_challenge').onClick(this, () => {
      view.getChild('btn_challenge').enabled = !PantheonLogic.sendBattleReq();
    });
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay({ resp }: PantheonArrangmentData): boolean {
    // Leaves before super.onDisplay, so without a reply no listener is registered and no animation
    // starts.
    if (!resp) return false;
    super.onDisplay();
    this.resp = resp;
    const { view } = this;
    const { inst } = PantheonData;
    // Resets what an earlier duel may have left: the team page, the player's result, the disabled
    // button and the two clash clips.
    view.setPage('c_armyTeam', 0);
    view.getChild('com_player').setPage('c_result', 0);
    view.getChild('btn_challenge').enabled = true;
    view.getChild('ani_fight').visible = view.getChild('ani_fight2').visible = false;
    const power = num(resp.power);
    const shownPower = ComFunConfig.frameValue2(power);
    view.getChild('text_powerR').text = shownPower;
    // With a setting of 10 the limit is 0.9: own power 850 against 1000 gives 0.85 and shows the
    // warning, 950 gives 0.95 and doesn't. If the opponent's power is 0, the division gives
    // Infinity or NaN, the comparison fails and the warning stays hidden.
    view.getChild('text_power_tips').visible =
      inst.getMyPower() / power < 1 - numberSetting(WEAKER_WARNING_SETTING) / 100;
    this.showTeams();
    this.showScore();
    const { name, factionUid, icon, score } = resp;
    const opponent = { name, factionUid, icon, power: shownPower, score: this.points(score) };
    // Repeats without end until the search reports the opponent or the window is hidden.
    view.getTransition('ani_matching2').play(undefined, -1);
    // MatchShow scrolls one row for each of its four labels, up to index 3. For the search to end
    // on the opponent, unknownPlayers must therefore supply exactly three entries before him.
    this.match.play([...unknownPlayers(), opponent], resp.showAnimation, () => {
      view.getTransition('ani_matching2').stop();
      view.setPage('c_armyTeam', 1);
    });
    GameEventManager.onMsg(API.ProtoTemple_TempleBattleReq, this, this.playFight);
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleRankInfoReq, this, this.showScore, []);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.closeWithTemple);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      // Failures of other requests arrive here too, so the code is compared. Only a failed battle
      // request gives the button back.
      if (code === API.ProtoTemple_TempleBattleReq) view.getChild('btn_challenge').enabled = true;
    });
    return true;
  }

  /**
   * ani_matching2 would otherwise go on repeating after the window is gone. The temple window is
   * opened on the player's temple unless it is already showing, whichever way this one was closed.
   */
  override onHide(): void {
    super.onHide();
    const { view } = this;
    this.match.stop();
    for (const name of ['ani_matching2', 'ani_battle'] as const) view.getTransition(name).stop();
    this.figures.clear();
    if (!ManageBasis.PanelManage.IsPanelShow(P.PANTHEON_INSIDE))
      openPanel(P.PANTHEON_INSIDE, { tab: PantheonData.inst.templeId });
  }

  /** Closes the window if the temple closes before the duel has begun. */
  private closeWithTemple(): void {
    // A disabled button means that the battle request is on its way or the fight is playing. The
    // window then stays open, since hiding it would stop ani_battle, whose end opens the
    // settlement.
    if (!this.view.getChild('btn_challenge').enabled || !PantheonData.inst.getPantheonEnd()) return;
    this.closeWithPopups();
    prompt(Text.IS_OVER);
  }

  /**
   * A score of 0 or an empty one is shown as "--".
   */
  private points(score: number | string): string {
    return TemplateReader.getLanguageById2(Text.PLAIN_POINTS, score || '--');
  }

  /**
   * Runs at opening and again when the rank information arrives. It takes nothing from that reply
   * but reads score and power from PantheonData.
   */
  private showScore(): void {
    const { inst } = PantheonData;
    showSelf(this.view.getChild('com_player'), this.figures, this.points(inst.getMyCurrScore()), inst.getMyPower());
    this.view.getChild('text_powerL').text = ComFunConfig.frameValue2(inst.getMyPower());
  }

  /**
   * The player's heroes are looked up by id in HeroData, and ids without a hero are skipped, so
   * the list can be shorter than heroIdArr. The opponent's heroes come complete with level, star
   * and quality in the reply, without a rank.
   */
  private showTeams(): void {
    const ownHeroes = PantheonData.inst.heroIdArr.flatMap((id) => HeroData.getHeroById(id) ?? []);
    const { info } = this.resp;
    const ownList = this.view.getChild('lst_heroL');
    ownList.itemRenderer = (index: number, cell: UiOf<'Arena/fighter'>) => {
      const { id, lv, star, potential, rank } = ownHeroes[index];
      const hero = { type: ComSlot.HERO, itemID: id, itemValue: lv, star, potential, heroRank: rank };
      ComSlot.createEx(cell.getChild('slot'), hero);
    };
    ownList.numItems = ownHeroes.length;
    const enemyList = this.view.getChild('lst_heroR');
    enemyList.itemRenderer = (index: number, cell: UiOf<'Arena/fighter'>) => {
      const { heroId, heroLv, heroStar, heroQuality } = info[index];
      const hero = { type: ComSlot.HERO, itemID: heroId, itemValue: heroLv, star: heroStar, potential: heroQuality };
      ComSlot.createEx(cell.getChild('slot'), hero);
    };
    enemyList.numItems = info.length;
  }

  /**
   * Called from animation labels: ee of the search plays ani_fight2, aa of the battle plays
   * ani_fight.
   */
  private playClash(name: 'ani_fight' | 'ani_fight2'): void {
    const clip = this.view.getChild(name);
    clip.playOnce();
  }

  /**
   * The reply already holds the outcome. The animation only delays showing it: result pages and
   * settlement wait for its end.
   */
  private playFight({ winValid, addScore, addRank }: Reply<'ProtoTemple_TempleBattleReq'>): void {
    // If the connection was lost after the request, `REQUEST_FAILED` has enabled this button: disable it again during
    // the fight.
    this.view.getChild('btn_challenge').enabled = false;
    this.view.getTransition('ani_battle').play(
      Callback.of(this, () => {
        // Any value other than 1 counts as a defeat. The opponent gets the opposite page.
        const isWon = winValid === 1;
        this.view.getChild('com_player').setPage('c_result', isWon ? WON : LOST);
        this.match.showResult(isWon ? LOST : WON);
        const score = PantheonData.inst.getMyCurrScore();
        const rank = PantheonData.inst.getMyCurrRank();
        // score and rank are taken as the values after the duel, and the old ones are worked back
        // from them. A score of 1200 with addScore 15 gives 1185 before. Rank is added instead,
        // because a better place has a smaller number: place 8 with addRank 3 was place 11.
        openPanel(P.GODOFWAR_SETTLEMENT, {
          style: SettlementStyle.WON,
          type: SettlementType.PANTHEON,
          changeValue: addScore,
          score,
          rank,
          scoreOld: score - addScore,
          rankOld: rank + addRank,
          cHandler: Callback.of(this, this.closeInterface),
        });
      }),
    );
  }
}
