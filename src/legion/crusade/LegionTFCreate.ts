import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SentTexts } from '../../core/SentTexts';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { crusadeMessageKey } from '../crusadeRequests';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';

const CHOOSE_CITY_TEXT = 601791;
const CHOOSE_TIME_TEXT = 601814;
const NOTHING_YET_TEXT = 601796;
const TODAY_TEXT = 601809;
const TOMORROW_TEXT = 601810;

/** Plans a crusade (an attack on a city at a fixed hour): its city, its time and its message to the members. */
export class LegionTFCreate extends QF_Window<'Legion/win_CrusadeRelease'> {
  /** Id of the chosen city; -1 for none. */
  private city = -1;
  /** Chosen start in server seconds; -1 for none. */
  private time = -1;

  constructor() {
    super('Legion/win_CrusadeRelease');
    const { view } = this;
    view
      .getChild('btn_choosecity')
      .onClick(this, () =>
        LegionData.getTFSurplusCreateValue() > 0 ? openPanel(P.LEGION_TF_SELECT_CITY) : prompt(Text.NO_CRUSADES_LEFT),
      );
    view.getChild('btn_choosetime').onClick(this, this.chooseTime);
    view.getChild('btn_release').onClick(this, this.createCrusade);
  }

  /** Opens without a city and a time for the crusade. They come from the windows in which the player chooses them. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.city = this.time = -1;
    const message = this.view.getChild('text_message');
    // A message that has not reached the server appears again.
    message.text = SentTexts.unconfirmedAt(crusadeMessageKey()) ?? '';
    this.update();
    GameEventManager.on(E.LEGION_TF_SELECT_CITY_ID, this, (city: number) => {
      // The same hour may be taken in another city.
      if (city !== this.city) this.time = -1;
      this.city = city;
      this.update();
    });
    GameEventManager.on(E.LEGION_TF_SELECT_TIME, this, (time: number) => {
      this.time = time;
      this.update();
    });
    // The window closes only after success. If the hour is over or taken, the player can choose another one and keeps
    // his text.
    SentTexts.closeOnArrival(this, crusadeMessageKey(), () => message.text);
    return true;
  }

  /** Shows the chosen city and time, on their buttons and together as "date, city". */
  private update(): void {
    const { time } = this;
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, this.city);
    this.drawCity(city);
    this.drawTime();
    this.view.getChild('text_tips').text =
      city && time > 0
        ? TemplateReader.getLanguageById2(Text.CRUSADE_DATE, TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm), city.name)
        : TemplateReader.getLanguageById(NOTHING_YET_TEXT);
  }

  private drawCity(city: RowOf<typeof TemplateReader.CITY> | undefined): void {
    const button = this.view.getChild('btn_choosecity');
    button.setPage('c_state', !!city);
    button.getChild('text_tips').text = city?.name ?? TemplateReader.getLanguageById(CHOOSE_CITY_TEXT);
    if (city) button.getChild('lod').url = ResConfig.getCityIconByID(this.city, 'neutral');
  }

  /** Shows the chosen hour, such as "Tomorrow 18:00", or asks the player to choose one. */
  private drawTime(): void {
    const { time } = this;
    const hasTime = time > 0;
    const clock = `${TimeUtil.getTimeHours(time)}:00`;
    const button = this.view.getChild('btn_choosetime');
    button.setPage('c_state', hasTime);
    button.getChild('text_time').text = clock;
    button.getChild('text_tips').text = hasTime
      ? TemplateReader.getLanguageById2(TimeUtil.isToday(time) ? TODAY_TEXT : TOMORROW_TEXT, clock)
      : TemplateReader.getLanguageById(CHOOSE_TIME_TEXT);
  }

  private chooseTime(): void {
    const city = CityData.inst.getCityInfo(this.city);
    if (!city) prompt(CHOOSE_CITY_TEXT);
    else openPanel(P.LEGION_TF_SELECT_TIME, { param: String(this.city) });
  }

  private createCrusade(): void {
    if (LegionData.getTFSurplusCreateValue() <= 0) prompt(Text.NO_CRUSADES_LEFT);
    else if (this.city <= 0) prompt(CHOOSE_CITY_TEXT);
    else if (this.time <= 0) prompt(CHOOSE_TIME_TEXT);
    else {
      const message = this.view.getChild('text_message').text;
      LegionLogic.sendFactionCrusadeCityCreateCrusadeInfo(this.city, this.time, message);
    }
  }
}
