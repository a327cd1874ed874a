import { SentTexts } from '../core/SentTexts';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const TITLE = 601141;
const TO_ALL = 601149;

export class LegionInteriorNotice extends QF_Window<'Common/Win2_InputMBox3'> {
  private readonly input = this.view.getChild('text_title').getChild('title');

  constructor() {
    super('Common/Win2_InputMBox3');
    const { view } = this;
    this.setTitle({ nLanguageID: TITLE });
    view.getChild('lbl_title1').title = TemplateReader.getLanguageById(TO_ALL);
    view.getChild('btn_cancel').onClick(this, this.giveUp);
    view.getChild('btn_ok').onClick(this, this.send);
    this.input.on('change', this, this.update);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.input.text = SentTexts.at(this.place) ?? LegionData.inst.m_strNotice;
    SentTexts.closeOnArrival(this, this.place, () => this.notice);
    this.update();
    return true;
  }

  private get notice(): string {
    return [...this.input.text.trim()].slice(0, LegionData.LEGION_NOTICE_LENGTH_MAX).join('');
  }

  private get place(): string {
    return `notice of ${LegionData.inst.legionID}`;
  }

  private update(): void {
    const { length } = [...this.input.text];
    const most = LegionData.LEGION_NOTICE_LENGTH_MAX;
    this.view.getChild('text_warning').visible = length >= most;
    this.view.getChild('text_num').text = `${length}/${most}`;
    this.view.getChild('btn_ok').enabled = this.input.text.trim() !== '';
  }

  private send(): void {
    LegionLogic.sendInteriorNotice(this.notice, this.place);
  }

  private giveUp(): void {
    SentTexts.forget(this.place);
    this.closeInterface();
  }
}
