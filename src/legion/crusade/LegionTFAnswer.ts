import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { LegionLogic } from '../LegionLogic';
import type { CrusadeInfo } from '../crusadeRecords';
import type { LegionTFAnswerData } from './LegionTFAnswerData';

const TO_CITY_TEXT = 601824;
const CALLS_YOU_TEXT = 601783;
const STARTS_IN_TEXT = 601825;
const YOU_JOIN_TEXT = 601876;
const JOIN = 1;
const IGNORE = 2;

/** Asks the player whether he joins a crusade (planned attack on a city) of his legion. */
export class LegionTFAnswer extends QF_Window<'Legion/win_CrusadeMessage'> {
  private crusade!: CrusadeInfo;

  constructor() {
    super('Legion/win_CrusadeMessage');
    this.view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    this.view.getChild('btn_notime').onClick(this, () => {
      prompt(YOU_JOIN_TEXT);
      this.answer(JOIN);
    });
    this.view.getChild('btn_add').onClick(this, () => this.answer(IGNORE));
  }

  /**
   * Shows the target, the message and the start of a crusade (planned attack on a city) that the player is called to.
   */
  override onDisplay(record: LegionTFAnswerData): boolean {
    if (!record.TFInfo) return false;
    super.onDisplay(record);
    this.crusade = record.TFInfo;
    const { view } = this;
    const { cityId, factionJobId: postOfLeader, slogan } = this.crusade;
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    const post = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, postOfLeader);
    view.getChild('title1').text = TemplateReader.getLanguageById2(TO_CITY_TEXT, city?.name);
    view.getChild('title2').text = TemplateReader.getLanguageById2(CALLS_YOU_TEXT, CharData.charName, post?.name);
    view.getChild('text_message').text = slogan;
    this.updateTime();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  /** Shows how long until the crusade starts. When it starts, the window closes. */
  private updateTime(): void {
    const secondsToStart = this.crusade.startTime - CharData.time;
    if (secondsToStart > 0)
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        STARTS_IN_TEXT,
        ComFunConfig.frameTime(secondsToStart),
      );
    else this.closeWithPopups();
  }

  private answer(status: 1 | 2): void {
    LegionLogic.sendFactionCrusadeCityResponseCrusade(this.crusade.crusadeCityUid, status);
    this.closeInterface();
  }
}
