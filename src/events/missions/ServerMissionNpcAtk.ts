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

const MISSIONS = 1;
const TALLY_TEXT = 108418;
const LEFT_TEXT = 108396;
/** Distance between two names in the list, in pixels. */
const LINE_HEIGHT = 44;
/** Number of names that the list shows without scrolling. */
const NAMES_WITHOUT_SCROLLING = 5;

enum State {
  /** The first attack of the computer players has not begun, or players hold too few cities for it. */
  GATHERS,
  AHEAD,
  FOUGHT,
  OVER,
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

  private update(): void {
    const { view, log } = this;
    const { m_sInfo: info, m_sResource: tally } = NpcCounterattackLogic.inst;
    const cities = NpcCounterattackLogic.getHeldCityNum();
    const isShort = !info.isEnd && cities < numberSetting(Setting.COUNTERATTACK_CITIES);
    const state =
      isShort || info.isStillToCome()
        ? State.GATHERS
        : info.isEnd
          ? State.OVER
          : info.startTime > CharData.time
            ? State.AHEAD
            : State.FOUGHT;
    view.setPage('c_state', state);
    if (state === State.OVER) {
      if (tally.aryItem.length > NAMES_WITHOUT_SCROLLING) log.setVirtualAndLoop();
      log.numItems = tally.aryItem.length;
    }
    view.getChild('n31').text = TemplateReader.getLanguageById2(Text.CITIES_HELD, cities);
    view.getChild('text_tips5').text = TemplateReader.getLanguageById2(TALLY_TEXT, tally.killNum, tally.totalGold);
    this.blocks.draw(MISSIONS);
    this.drawTimes();
  }

  private countDown(): void {
    this.drawTimes();
    this.blocks.redrawMissions();
    if (this.log.numItems > NAMES_WITHOUT_SCROLLING) this.log.scrollPane!.scrollDown(1, true);
  }

  private drawTimes(): void {
    const { view } = this;
    const { m_sInfo: info } = NpcCounterattackLogic.inst;
    const { isEnd, startTime, endTime, curRound } = info;
    const now = CharData.time;
    const countdown = (text: TextId, time: number) =>
      TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.ceil(time - now)));
    const next = info.getNextRoundTime();
    view.getChild('text_time').text =
      isEnd && now < endTime
        ? countdown(LEFT_TEXT, endTime)
        : startTime > now
          ? countdown(LEFT_TEXT, startTime)
          : !isEnd && next > now
            ? countdown(Text.NEXT_ROUND_IN, next)
            : '';
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.ROUND, curRound);
  }

  private drawLine(index: number, row: UiOf<'Rise/Rise_Monster.lst_message_item'>): void {
    const { name, totalGold } = NpcCounterattackLogic.inst.m_sResource.aryItem[index];
    row.getChild('text_tips').text = TemplateReader.getLanguageById2(Text.EARNED, name);
    row.getChild('text_num').text = `x${totalGold}`;
  }
}
