import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SentTexts } from '../../core/SentTexts';
import { TemplateReader } from '../../core/TemplateReader';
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
  private city = -1;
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

  override onDisplay(): boolean {
    super.onDisplay();
    this.city = this.time = -1;
    const message = this.view.getChild('text_message');
    message.text = SentTexts.unconfirmedAt(crusadeMessageKey()) ?? '';
    this.update();
    GameEventManager.on(E.LEGION_TF_SELECT_CITY_ID, this, (city: number) => {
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

  private update(): void {
    const { view, city, time } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, city);
    const clock = `${TimeUtil.getTimeHours(time)}:00`;
    const place = view.getChild('btn_choosecity');
    place.setPage('c_state', row ? 1 : 0);
    place.getChild('text_tips').text = row?.name ?? TemplateReader.getLanguageById(CHOOSE_CITY_TEXT);
    if (row) place.getChild('lod').url = ResConfig.getCityIconByID(city, 'neutral');
    const hour = view.getChild('btn_choosetime');
    hour.setPage('c_state', time > 0);
    hour.getChild('text_time').text = clock;
    hour.getChild('text_tips').text =
      time > 0
        ? TemplateReader.getLanguageById2(TimeUtil.isToday(time) ? TODAY_TEXT : TOMORROW_TEXT, clock)
        : TemplateReader.getLanguageById(CHOOSE_TIME_TEXT);
    view.getChild('text_tips').text =
      row && time > 0
        ? TemplateReader.getLanguageById2(Text.CRUSADE_DATE, TimeUtil.getDateTimeStr(time, TimeUtil.ymd_hm), row.name)
        : TemplateReader.getLanguageById(NOTHING_YET_TEXT);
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
      const slogan = this.view.getChild('text_message').text;
      LegionLogic.sendFactionCrusadeCityCreateCrusadeInfo(this.city, this.time, slogan);
    }
  }
}
