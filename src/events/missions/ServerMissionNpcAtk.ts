import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { toThreatenedCity } from '../counterattack/toThreatenedCity';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { ChapterBlocks } from './ChapterBlocks';
import { showCityAndHeroes } from './warriors';

/** Number of missions that the page has room for. */
const MISSIONS = 1;
const TALLY_TEXT = 108418;
const TIME_LEFT_TEXT = 108396;
/** Distance between two names in the list, in pixels. */
const LINE_HEIGHT = 44;
/** Number of names that the list shows without scrolling. */
const NAMES_WITHOUT_SCROLLING = 5;

/** State of the counterattack, which is also the page of the controller "c_state". */
enum State {
  /** The first attack of the computer players has not begun, or players hold too few cities for it. */
  GATHERS,
  AHEAD,
  FOUGHT,
  OVER,
}

function stateOfAttack(heldCities: number): State {
  const { m_sInfo: info } = NpcCounterattackLogic.inst;
  const areCitiesMissing = !info.isEnd && heldCities < numberSetting(Setting.COUNTERATTACK_CITIES);
  if (areCitiesMissing || info.isStillToCome()) return State.GATHERS;
  if (info.isEnd) return State.OVER;
  return info.startTime > CharData.time ? State.AHEAD : State.FOUGHT;
}

/** Page of the third chapter: the counterattack, in which computer players attack the cities. */
export class ServerMissionNpcAtk extends Page<'Rise/Rise_Monster'> {
  private readonly blocks: ChapterBlocks;
  private readonly log = this.view.getChild('lst_message');

  constructor(chapter = 3) {
    super('Rise/Rise_Monster');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter);
    this.log.setRenderer(this, this.drawLine);
    this.log.scrollPane!.scrollStep = LINE_HEIGHT;
  }

  /** Shows the state of the counterattack and the missions of its chapter. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    showCityAndHeroes(view);
    this.update();
    for (const type of [GameEventType.TASK_UPDATE, GameEventType.NPC_COUNTERATTACK_UPDATE])
      GameEventManager.on(type, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    GameEventManager.on(GameEventType.CITY_WAR_GET_MIN_NUM, this, toThreatenedCity);
    return true;
  }

  protected override belongingsChanged(): void {
    showCityAndHeroes(this.view);
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }

  /** Shows the state of the counterattack. When it is over, lists the players who have earned gold in it. */
  private update(): void {
    const { view, log } = this;
    const { m_sResource: results } = NpcCounterattackLogic.inst;
    const heldCities = NpcCounterattackLogic.getHeldCityNum();
    const state = stateOfAttack(heldCities);
    view.setPage('c_state', state);
    if (state === State.OVER) {
      const { length: players } = results.aryItem;
      // A long list begins again after its last row.
      if (players > NAMES_WITHOUT_SCROLLING) log.setVirtualAndLoop();
      log.numItems = players;
    }
    view.getChild('n31').text = TemplateReader.getLanguageById2(Text.CITIES_HELD, heldCities);
    view.getChild('text_tips5').text = TemplateReader.getLanguageById2(TALLY_TEXT, results.killNum, results.totalGold);
    this.blocks.draw(MISSIONS);
    this.drawTimes();
  }

  /** Called every second: updates the times, and scrolls a long list of names by one line. */
  private countDown(): void {
    this.drawTimes();
    this.blocks.redrawMissions();
    if (this.log.numItems > NAMES_WITHOUT_SCROLLING) this.log.scrollPane!.scrollDown(1, true);
  }

  private drawTimes(): void {
    const { curRound } = NpcCounterattackLogic.inst.m_sInfo;
    this.view.getChild('text_time').text = countdownText();
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.ROUND, curRound);
  }

  /** Shows a player with the gold that he has earned in the counterattack. */
  private drawLine(index: number, row: UiOf<'Rise/Rise_Monster.lst_message_item'>): void {
    const { name, totalGold } = NpcCounterattackLogic.inst.m_sResource.aryItem[index];
    row.getChild('text_tips').text = TemplateReader.getLanguageById2(Text.EARNED, name);
    row.getChild('text_num').text = `x${totalGold}`;
  }
}

/** Text for the time until the counterattack starts, its next round begins, or its result disappears; '' for none. */
function countdownText(): string {
  const { m_sInfo: info } = NpcCounterattackLogic.inst;
  const { isEnd, startTime, endTime: resultHiddenAt } = info;
  const now = CharData.time;
  const timeUntil = (text: TextId, time: number) =>
    TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.ceil(time - now)));
  const isResultShown = isEnd && now < resultHiddenAt;
  if (isResultShown) return timeUntil(TIME_LEFT_TEXT, resultHiddenAt);
  if (startTime > now) return timeUntil(TIME_LEFT_TEXT, startTime);
  const nextRound = info.getNextRoundTime();
  const hasNextRound = !isEnd && nextRound > now;
  return hasNextRound ? timeUntil(Text.NEXT_ROUND_IN, nextRound) : '';
}
