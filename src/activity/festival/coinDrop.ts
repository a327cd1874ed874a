import { sendHolidayDropRewardReq } from '../gameRequests';
import { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { NO_ANSWER } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import type { ActivityInfo } from '../ActivityInfo';
import { firstRows } from '../activityRows';
import { getData } from '../heldActivities';
import { withCoinId } from './festivalRows';
import { CoinGame, type Side, STONE, catchesText, GAME_SECONDS } from './coinGame';
import { type ActivityCoinUnit, type DropRow, ITEM_SIZE } from './coinDrops';
import { CoinHero } from './CoinHero';

/** Keys that make the hero run, and their directions. */
const KEYS: Record<string, Side> = { ArrowLeft: -1, KeyA: -1, ArrowRight: 1, KeyD: 1 };
const SECONDS_BEFORE_START = 3;
const MS_PER_SECOND = 1000;
/** Most milliseconds that a single frame may advance the game. After a device has slept, a frame can last hours. */
const LONGEST_FRAME_MS = 500;
const REWARD = Proto.API.ProtoActivity_ActivityHolidayDropRewardReq;

/**
 * The coin game: for a minute, items fall, and the player's hero runs left and right to catch them. `CoinGame`
 * calculates everything that moves, and this window draws it.
 *
 * After a countdown, `gameStard` begins the game. `play` advances and draws it in each frame. At the end, `gameOver`
 * sends what the player has caught.
 */
export class ActivityHolidayCoinDrop extends QF_Dialog<'Holiday/com_drop'> {
  private activity: ActivityInfo | null = null;
  private game: CoinGame | null = null;
  /** What is drawn for each falling item. */
  private readonly things = new Map<ActivityCoinUnit, UiOf<'Holiday/btn_item'>>();
  private readonly hero: CoinHero;
  /** Seconds until the game begins. */
  private countDown = 0;
  private lastFrame = 0;
  /** Server time at which the window was opened. The server recognizes a game by it. */
  private startTime = 0;
  /** Caught items, kept until the server has replied, so that they can be sent again after a lost connection. */
  private caught: { items: string; game: number } | null = null;

  constructor() {
    super('Holiday/com_drop');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getDialogBg('market');
    this.fillScreen(view.getChild('lod_bg'));
    this.hero = new CoinHero(view.getChild('com_lod'));
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    for (const [name, side] of [
      ['btn_left', -1],
      ['btn_right', 1],
    ] as const) {
      const button = view.getChild(name);
      button.on('down', this, () => this.startRunning(side));
      for (const end of ['up', 'out']) button.on(end, this, () => this.stopRunning(side));
    }
  }

  /** Counts down to the start of the game. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    this.activity = getData(record.tab);
    if (!this.activity) return false;
    this.game = null;
    this.caught = null;
    this.startTime = TimeUtil.curStimeStamp;
    this.countDown = SECONDS_BEFORE_START;
    this.view.getChild('gro_num').visible = true;
    this.showCountDown();
    this.showTime(GAME_SECONDS);
    this.view.getChild('lst_item').numItems = 0;
    this.hero.load();
    timer.loop(MS_PER_SECOND, this, this.showCountDown);
    stage.on('keydown', this, ({ code }: KeyboardEvent) => KEYS[code] && this.startRunning(KEYS[code]));
    stage.on('keyup', this, ({ code }: KeyboardEvent) => KEYS[code] && this.stopRunning(KEYS[code]));
    return true;
  }

  /** Called every second until the game starts. */
  private showCountDown(): void {
    // Waits while the browser page is hidden.
    if (!stage.shown) return;
    this.hero.placeAt(this.view.getChild('com_lod').width / 2);
    this.view.getChild('gro_num').getChild('text_num').text = String(this.countDown);
    if (this.countDown-- > 0) return;
    timer.clear(this, this.showCountDown);
    this.gameStard();
  }

  private gameStard(): void {
    this.view.getChild('gro_num').visible = false;
    const rows = firstRows<DropRow>(this.activity!, this.activity!.worldLv);
    this.game = new CoinGame(rows, this.view.getChild('com_lod'), this.hero.size);
    this.lastFrame = timer.now;
    timer.frameLoop(1, this, this.play);
  }

  private startRunning(side: Side): void {
    if (this.game) this.game.m_moveType = side;
  }

  /** Stops the hero, unless the player already presses the button for the other direction. */
  private stopRunning(side: Side): void {
    if (this.game?.m_moveType === side) this.game.m_moveType = 0;
  }

  /**
   * Advances the game, and draws it. Called in each frame, also after the end, when the last items are still falling.
   */
  private play(): void {
    const { game } = this;
    if (!game) return;
    const wasOver = game.gameisOver;
    // The game pauses while the browser page is hidden.
    if (stage.shown) game.advance(Math.min(timer.now - this.lastFrame, LONGEST_FRAME_MS) / MS_PER_SECOND);
    this.lastFrame = timer.now;
    this.drawThings(game);
    if (wasOver) return;
    this.hero.drawHero(game);
    this.showTime(game.gameTime);
    this.drawCaught(game);
    if (game.gameisOver) this.gameOver(game);
  }

  /** Draws the falling items, and removes those that were caught or have disappeared. */
  private drawThings(game: CoinGame): void {
    for (const thing of game.aryCoin) {
      const thingView = this.things.get(thing) ?? this.addThing(thing);
      // The position of the view is its middle, that of the item its upper left corner.
      thingView.setXY(thing.x + ITEM_SIZE / 2, thing.y + ITEM_SIZE / 2);
    }
    for (const [thing, thingView] of this.things) {
      if (game.aryCoin.includes(thing)) continue;
      this.things.delete(thing);
      const isWon = thing.isCaught && thing.row.type !== STONE;
      if (isWon) thingView.getTransition('ani_win').play(Callback.of(thingView, thingView.dispose));
      else thingView.dispose();
    }
  }

  private addThing(thing: ActivityCoinUnit): UiOf<'Holiday/btn_item'> {
    const thingView = UiPackage.createComponent('Holiday/btn_item')!;
    const isStone = thing.row.type === STONE;
    thingView.setPage('c_type', isStone);
    thingView.getChild('icon').url = isStone ? '' : iconOf(thing.row, this.activity!);
    this.view.getChild('com_lod').addChild(thingView);
    this.things.set(thing, thingView);
    return thingView;
  }

  private showTime(secondsLeft: number): void {
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.SECONDS, secondsLeft);
  }

  /** Lists what the player has caught, the last catch first. */
  private drawCaught({ objRewards: catchesById, rows }: CoinGame): void {
    const caught = [...catchesById].reverse();
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/com_drop.lst_item_item'>) => {
      const [id, catches] = caught[index];
      const row = rows.find((candidate) => candidate.id === id)!;
      item.getChild('lod_item').url = iconOf(row, this.activity!);
      item.getChild('text_number').text = `×${catches * row.numev}`;
    });
    list.numItems = caught.length;
  }

  /**
   * Sends what the player has caught. The server replies with the rewards. When the player has closed their window, or
   * when the server refuses them, the menu opens again.
   */
  private gameOver({ objRewards: caught }: CoinGame): void {
    this.hero.stop();

    // These listeners begin only now: a reward window that closes during the game must not open the menu.
    GameEventManager.on(GameEventType.COMMON_OBTAINITEM_ONHIDE, this, this.backToMenu);
    GameEventManager.onMsg(REWARD, this, () => (this.caught = null));
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number, errno: number) => {
      if (code !== REWARD) return;
      if (errno === NO_ANSWER) this.sendCaught();
      else this.backToMenu();
    });

    this.caught = { items: catchesText(caught), game: this.startTime };
    this.sendCaught();
  }

  private sendCaught(): void {
    if (this.caught !== null) sendHolidayDropRewardReq(this.activity!, this.caught);
  }

  /** If the connection was lost, the caught items are sent again after it is restored. */
  override socketReconnect(): void {
    super.socketReconnect();
    this.sendCaught();
  }

  private backToMenu(): void {
    this.closeInterfaceAndRestore();
    openPanel(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU);
  }

  override onHide(): void {
    super.onHide();
    stage.offAllCaller(this);
    this.game = null;
    for (const thing of this.things.values()) thing.dispose();
    this.things.clear();
    this.hero.remove();
  }
}

const iconOf = (row: { id: number; item?: unknown }, activity: ActivityInfo) =>
  ResConfig.getUItemIconUrl(withCoinId(row.item, activity));
