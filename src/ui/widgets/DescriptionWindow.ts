import { numberSetting } from '../../core/numberSetting';
import type { TextId } from '../../core/texts';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { measureText } from '../../engine/ui/UiText';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../framework/QF_Window';
import { closeOnTapBeside } from './bubble';
import { ExplanationForm, type DescriptionWindowData } from './DescriptionWindowData';

const LIST = 0;
const TIP = 1;
/** Pixels between a tip and the edges of the stage. */
const EDGE_DISTANCE = 30;
const TIP_WIDTH = 420;
const MIN_HEIGHT = 220;
const TIP_BORDER_X = 36;
const TIP_BORDER_Y = 28;

/** Shows a help text: a long text in a window, a short text in a tip beside the tapped button. */
export class DescriptionWindow extends QF_Window<'Common/Com_Help'> {
  readonly ShowTextNumMax = numberSetting(100137);
  private record: DescriptionWindowData | null = null;
  private paragraphs: string[] = [];
  private form = LIST;

  constructor() {
    super('Common/Com_Help');
    this.view.getChild('lst_title').itemRenderer = (index, row) => {
      const title = row.getChild('title');
      title.text = this.paragraphs[index];
      row.height = title.height;
    };
  }

  override onDisplay(record: DescriptionWindowData): boolean {
    this.record = record;
    const text = record.LgID ? TemplateReader.getLanguageById(record.LgID) : record.str;
    if (record.SizeType) this.form = record.SizeType === ExplanationForm.TIP ? TIP : LIST;
    else this.form = record.button && text.length <= this.ShowTextNumMax ? TIP : LIST;
    this.view.setPage('c_type', this.form);
    if (this.form === LIST) this.fillList(text, record.titleLgID);
    else this.fillTip(text);
    super.onDisplay(record);
    timer.frameOnce(1, this, this.resize);
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (this.form !== TIP) return;
    this.currRemoveMask();
    closeOnTapBeside(this, () => false);
  }

  override onHide(): void {
    super.onHide();
    const handler = this.record?.handler;
    this.record = null;
    this.paragraphs = [];
    this.view.getChild('lst_title').numItems = 0;
    handler?.run();
  }

  override resize(): void {
    if (this.form === LIST) {
      this.view.setPivot(0.5, 0.5, true);
      super.resize();
      return;
    }
    super.resize();
    const button = this.record?.button;
    if (!button || button.isDisposed) return;
    this.view.setPivot(0, 0, true);
    const left = button.pivotAsAnchor ? -button.pivotX * button.width : 0;
    const top = button.pivotAsAnchor ? -button.pivotY * button.height : 0;
    const { x, y } = button.localToStage(left + button.width, top + button.height / 2);
    this.view.setXY(
      Math.min(x, stage.width - this.view.width * this.view.scaleX - EDGE_DISTANCE),
      Math.min(y, stage.height - this.view.height * this.view.scaleY - EDGE_DISTANCE),
    );
  }

  private fillList(text: string, title: TextId | string): void {
    this.view.setSize(this.view.initWidth, this.view.initHeight);
    this.view.getChild('text_title').text = TemplateReader.getLanguageById(title || 105235);
    this.paragraphs = text.split('\n').map((paragraph) => paragraph.replaceAll('|', '\n'));
    const list = this.view.getChild('lst_title');
    list.numItems = this.paragraphs.length;
    list.scrollPane?.scrollTop();
    // Make the window lower for a short text.
    const frameHeight = this.view.initHeight - list.height;
    this.view.height = Math.min(
      this.view.initHeight,
      Math.max(frameHeight + (list.scrollPane?.contentHeight ?? 0), MIN_HEIGHT),
    );
  }

  /** Shows the text in a tip that is as large as the text. */
  fillTip(text: string): void {
    const title = this.view.getChild('title');
    const natural = Math.max(...text.split('\n').map((line) => measureText(line, title.fontSize, title.font)));
    this.view.width = Math.min(Math.ceil(natural) + TIP_BORDER_X + 2, TIP_WIDTH);
    title.text = text;
    this.view.height = title.height + TIP_BORDER_Y;
  }
}
