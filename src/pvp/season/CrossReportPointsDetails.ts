/*
 * Breaks down the points that one server has today by the entries of `CATEGORIES`. Opening the
 * window picks the server from the list in `FourWarWgbyLogic` and stores it before the length of
 * the list is set, because the row renderer reads the stored server. The servers are taken in
 * their present order; `CrossReport` is where they are reorganised.
 */
import type { ComPublicData } from '../../core/ComPublicData';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CrossServerLogic } from './CrossServerLogic';
import type { ServerDay } from './dailyReport';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { CATEGORIES, POINTS } from './seasonRules';
import { hasReport, shortNumber } from './CrossReport';

const TODAY_TEXT = 110115;

/** Points of one server today, by category. */
export class CrossReportPointsDetails extends QF_Window<'ActivityCross/CrossReport_Layer'> {
  private server: ServerDay | null = null;

  constructor() {
    super('ActivityCross/CrossReport_Layer');
    this.view.getChild('lst_dec').setRenderer(this, this.drawCategory);
  }

  /** Shows the server at the place `record.tab` of the report, counted from 0. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const { lastDayRankDt: servers } = FourWarWgbyLogic;
    // Null keeps the window closed. With three servers in the report, tab 2 gives the third, while
    // tab 3 finds nothing and becomes null.
    this.server = hasReport() ? (servers[record?.tab ?? 0] ?? null) : null;
    if (!this.server) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('text_name').text = CrossServerLogic.inst.getServiceName(this.server.sid);
    view.getChild('text_dec').text = TemplateReader.getLanguageById2(TODAY_TEXT, shortNumber(this.server[POINTS]));
    view.getChild('lst_dec').numItems = CATEGORIES.length;
    return true;
  }

  private drawCategory(index: number, row: UiOf<'ActivityCross/CrossReport_Layer.lst_dec_item'>): void {
    const { text, key } = CATEGORIES[index];
    row.getChild('title').text = TemplateReader.getLanguageById2(text, shortNumber(this.server?.[key]));
  }
}
