import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { NO_ANSWER } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { ActivityBinding, type ActivityView } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { getDataByPanelID } from '../heldActivities';
import { pictureOf, withCoinId } from './festivalRows';
import { boardOf, CardState } from './ActivityHolidayGameInfo';
import { ActivityHolidayGameLogic as Game } from './ActivityHolidayGameLogic';

const CLAIM = Proto.API.ProtoActivity_ActivityGetActivityRewardReq;
const TURNS_TEXT = 110165;
const BONUS_WITHIN_TEXT = 110166;
const HELP_TEXT = 9900212;
const MS_PER_HALF_TURN = 300;
const MS_PER_HALF_TURN_BACK = 200;
const MS_CARDS_ARE_OPEN = 500;
const MS_TO_FADE_OUT = 300;

const CARD_WIDTH = 142;
/** Number of rows of cards that fit at full size. With more rows, the cards are drawn smaller. */
const m_MaxRow = 4;

type Card = UiOf<'Holiday/Cardmain.lst_card_item'>;

/**
 * A memory game: the player turns two cards at a time to find pairs of heroes.
 *
 * Each tap on a card calls `turnUp`. When two cards are open, `checkResult` removes them (`match`) or turns them back,
 * and `endTurn` allows the next tap. After the last pair, the reward is claimed, and the reply deals the next game.
 *
 * This window only shows the game. Its state is `Game.HolidayCardGameInfo`: the cards, and the number of turns so far.
 * Each change is stored there before its animation begins, so that nothing is lost if the window closes.
 */
export class ActivityHolidayGameCard extends QF_Dialog<'Holiday/Cardmain'> implements ActivityView {
  private readonly binding = new ActivityBinding(this, [GameEventType.ACTIVITY_HOLIDAY_GAME_UPDATE]);
  /** True while cards are turned over: taps are ignored. */
  private m_noActFlag = false;
  /** The activity as it was drawn last. `binding.activity` is null if the activity ends during a game. */
  private lastActivity: ActivityInfo | null = null;

  constructor() {
    super('Holiday/Cardmain');
    const cards = this.view.getChild('lst_card');
    cards.on('clickitem', this, (card: Card) => this.turnUp(cards.getChildIndex(card) + 1, card));
  }

  /** Continues the stored game. After the last pair, a new game begins as soon as the reward is claimed. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // Taps may still be ignored, if the window was closed during a turn.
    this.m_noActFlag = false;
    const cardActivity = getDataByPanelID(PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD);
    const isRunning = this.binding.open(Number(record?.tab) || (cardActivity?.activityId ?? 0));
    if (!isRunning) return false;
    // The server has not sent the id of the game's table row yet, so no cards can be dealt.
    if (!boardOf(this.binding.activity!)) return false;

    // The next game begins as soon as the server has answered the claim of the reward for the last one.
    const dealNext = () => this.lastActivity && Game.dealNext(this.lastActivity);
    GameEventManager.onMsg(CLAIM, this, dealNext);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number, errno: number) => {
      // If the server did not answer, keep the finished game: its reward is claimed again when the window opens the
      // next time.
      if (code === CLAIM && errno !== NO_ANSWER) dealNext();
    });

    Game.initGameInfo(this.binding.activity!);
    this.binding.refreshView();
    // Two cards may still be open, if the window was closed during a turn.
    this.checkResult();
    return true;
  }

  /** Draws the cards, the rewards for finding all pairs, and the bonus for finding them in a few turns. */
  refresh(activity: ActivityInfo): void {
    this.lastActivity = activity;
    if (!Game.HolidayCardGameInfo) return;
    // Deals new cards if the server has begun another game. So read `HolidayCardGameInfo` only after this call.
    Game.checkUpdateInfo(activity);
    const { view } = this;
    const board = boardOf(activity);
    if (!board) return;

    const { line: columns, lineup: rows, rewards, rewards1: bonus, time: turnsForBonus } = board;
    view.getChild('lod_bg').url = pictureOf(activity);
    const list = view.getChild('lst_card');
    list.width = CARD_WIDTH * columns;
    // Only `m_MaxRow` rows of cards fit at full size.
    const scale = Math.min(1, m_MaxRow / rows);
    list.setScale(scale, scale);
    list.setRenderer(this, (index: number, card: Card) => this.drawCard(index + 1, card));
    const { cards, baseStatus, otherStatus, turnTimes } = Game.HolidayCardGameInfo!;
    list.numItems = cards.length;

    const side = view.getChild('com_side');
    const areRewardsClaimed = !!baseStatus;
    const isBonusClaimed = !!otherStatus;
    fillPrizes(side.getChild('lst_day'), withCoinId(rewards, activity), areRewardsClaimed);
    fillPrizes(side.getChild('lst_remain'), withCoinId(bonus, activity), isBonusClaimed);
    side.getChild('text_tips').text = TemplateReader.getLanguageById2(TURNS_TEXT, turnTimes);
    side.getChild('text_tips2').text = TemplateReader.getLanguageById2(BONUS_WITHIN_TEXT, turnsForBonus);
  }

  private drawCard(pos: number, card: Card): void {
    const { heroId, status } = Game.HolidayCardGameInfo!.mapCard[pos];
    card.name = `card_${pos}`;
    card.alpha = 1;
    card.setPage('c_updown', status);
    ComSlot.setComSlot(card.getChild('com_face').getChild('btn_hero'), `${ComSlot.HERO}:${heroId}:0`, false).setOnClick(
      false,
    );
  }

  /** The player has tapped a card. */
  private turnUp(pos: number, card: Card): void {
    const isFaceDown = Game.HolidayCardGameInfo!.mapCard[pos].status === CardState.BACK;
    if (this.m_noActFlag || !isFaceDown) return;
    this.m_noActFlag = true;
    this.flip(pos, card, CardState.FACE, MS_PER_HALF_TURN, () => {
      const { turnTimes } = Game.HolidayCardGameInfo!;
      const isSecondCard = openCards().length >= 2;
      if (isSecondCard) Game.saveHolidaCardGameInfo('turnTimes', turnTimes + 1);
      this.checkResult();
    });
  }

  /**
   * Removes two open cards if they are a pair, otherwise turns them back. Also called when the window opens, because it
   * may have been closed during a turn.
   */
  private checkResult(): void {
    const game = Game.HolidayCardGameInfo!;
    const [first, second] = openCards();
    if (!second) {
      this.m_noActFlag = false;
      return;
    }

    // Ignores taps until the turn has ended.
    this.m_noActFlag = true;
    const positions = [first.pos, second.pos];
    const isPair = first.heroId === second.heroId;
    // A pair flashes before it fades.
    if (isPair) for (const pos of positions) this.cardAt(pos).getChild('ani_miss').playOnce();
    timer.once(MS_CARDS_ARE_OPEN, this, () => {
      // If a new day has begun during the animation, other cards were dealt: only end the turn.
      if (game !== Game.HolidayCardGameInfo) this.endTurn();
      else if (isPair) this.match(positions);
      else
        for (const pos of positions)
          this.flip(pos, this.cardAt(pos), CardState.BACK, MS_PER_HALF_TURN_BACK, () => this.endTurn());
    });
  }

  /** Lets a pair fade that the player has found. After the last pair, claims the reward without waiting for the end. */
  private match(positions: readonly number[]): void {
    for (const pos of positions) {
      const card = this.cardAt(pos);
      Game.saveHolidaCardGameStatus(pos, CardState.GONE);
      const removeCard = () => {
        card.setPage('c_updown', CardState.GONE);
        card.alpha = 1;
        this.endTurn();
      };
      Tween.to(card, { alpha: 0 }, MS_TO_FADE_OUT, Ease.linear, Callback.of(this, removeCard));
    }
    Game.checkGetReward(this.lastActivity!);
  }

  /** Called at the end of each animation, so once for each of the two cards. */
  private endTurn(): void {
    this.m_noActFlag = false;
    this.binding.refreshView();
  }

  /** Turns a card over. */
  private flip(pos: number, card: Card, side: CardState, msPerHalfTurn: number, onEnd: () => void): void {
    Game.saveHolidaCardGameStatus(pos, side);
    // The card becomes narrow, changes its side, and becomes wide again.
    const showNewSide = () => {
      card.setPage('c_updown', Game.HolidayCardGameInfo!.mapCard[pos].status);
      Tween.to(card, { scaleX: 1 }, msPerHalfTurn, Ease.linear, Callback.of(this, onEnd));
    };
    Tween.to(card, { scaleX: 0 }, msPerHalfTurn, Ease.linear, Callback.of(this, showNewSide));
  }

  private cardAt(pos: number): Card {
    return this.view.getChild('lst_card').getChildAt(pos - 1) as Card;
  }

  tick(): void {}

  /** If the activity ends during a game, the player may finish that game. */
  leave(): void {
    if (this.lastActivity && Game.isUnderWay) this.refresh(this.lastActivity);
    else this.closeWithPopups();
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.offAllCaller(this);
    this.binding.close();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }
}

/** The cards that the player has turned up in this turn: at most two. */
const openCards = () => Game.HolidayCardGameInfo!.cards.filter(({ status }) => status === CardState.FACE);
