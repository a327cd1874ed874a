import { Text, type TextId } from '../../core/texts';
import { numberSetting } from '../../core/numberSetting';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { measureText } from '../../engine/ui/UiText';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiObject } from '../../engine/ui/UiObject';
import { QF_Window } from '../framework/QF_Window';
import { closeOnTapBeside } from './bubble';
import { ExplanationForm, type DescriptionWindowData } from './DescriptionWindowData';

// Pages of the controller "c_type".
const WINDOW_LAYOUT = 0;
const TIP_LAYOUT = 1;
/** Pixels between a tip and the edges of the stage. */
const EDGE_DISTANCE = 30;
const TIP_WIDTH = 420;
const MIN_HEIGHT = 220;
const TIP_BORDER_X = 36;
const TIP_BORDER_Y = 28;

/** The middle of an object's right edge, in coordinates of the stage. */
function rightMiddleOf(object: UiObject): { x: number; y: number } {
  // `localToStage` counts from the anchor, which may be inside the object.
  const left = object.pivotAsAnchor ? -object.pivotX * object.width : 0;
  const top = object.pivotAsAnchor ? -object.pivotY * object.height : 0;
  return object.localToStage(left + object.width, top + object.height / 2);
}

/** Shows a help text: a long text in a window, a short text in a tip beside the tapped button. */
export class DescriptionWindow extends QF_Window<'Common/Com_Help'> {
  readonly ShowTextNumMax = numberSetting(100137);
  private shownRecord: DescriptionWindowData | null = null;
  private paragraphs: string[] = [];
  private layout = WINDOW_LAYOUT;

  constructor() {
    super('Common/Com_Help');
    this.view.getChild('lst_title').itemRenderer = (index, row) => {
      const title = row.getChild('title');
      title.text = this.paragraphs[index];
      row.height = title.height;
    };
  }

  /** Shows the help text in the window or the tip. */
  override onDisplay(record: DescriptionWindowData): boolean {
    this.shownRecord = record;
    const text = record.LgID ? TemplateReader.getLanguageById(record.LgID) : record.str;
    this.layout = this.layoutFor(record, text);
    this.view.setPage('c_type', this.layout);
    if (this.layout === WINDOW_LAYOUT) this.fillList(text, record.titleLgID);
    else this.fillTip(text);
    super.onDisplay(record);
    timer.frameOnce(1, this, this.resize);
    return true;
  }

  private layoutFor({ SizeType: wantedForm, button }: DescriptionWindowData, text: string): number {
    if (wantedForm) return wantedForm === ExplanationForm.TIP ? TIP_LAYOUT : WINDOW_LAYOUT;
    const isShort = text.length <= this.ShowTextNumMax;
    return button && isShort ? TIP_LAYOUT : WINDOW_LAYOUT;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    // A tip leaves the panel below usable. A tap beside the tip closes it.
    if (this.layout !== TIP_LAYOUT) return;
    this.currRemoveMask();
    closeOnTapBeside(this, () => false);
  }

  override onHide(): void {
    super.onHide();
    const handler = this.shownRecord?.handler;
    this.shownRecord = null;
    this.paragraphs = [];
    this.view.getChild('lst_title').numItems = 0;
    handler?.run();
  }

  /** Puts the window in the middle of the stage, and a tip at the right of the tapped button. */
  override resize(): void {
    if (this.layout === WINDOW_LAYOUT) this.view.setPivot(0.5, 0.5, true);
    super.resize();
    const button = this.shownRecord?.button;
    if (this.layout === TIP_LAYOUT && button && !button.isDisposed) this.placeRightOf(button);
  }

  /** Places the tip at the right of a button, but never over the edges of the stage. */
  private placeRightOf(button: UiObject): void {
    const { view } = this;
    const { x, y } = rightMiddleOf(button);
    view.setPivot(0, 0, true);
    view.setXY(
      Math.min(x, stage.width - view.width * view.scaleX - EDGE_DISTANCE),
      Math.min(y, stage.height - view.height * view.scaleY - EDGE_DISTANCE),
    );
  }

  /**
   * Lists the paragraphs of a long text in the window. In the text, "\n" begins a paragraph and "|" a new line inside
   * the paragraph.
   */
  private fillList(text: string, title: TextId | string): void {
    this.view.setSize(this.view.initWidth, this.view.initHeight);
    this.view.getChild('text_title').text = TemplateReader.getLanguageById(title || Text.NOTICE);
    this.paragraphs = text.split('\n').map((paragraph) => paragraph.replaceAll('|', '\n'));
    const list = this.view.getChild('lst_title');
    list.numItems = this.paragraphs.length;
    list.scrollPane?.scrollTop();
    // Make the window lower for a short text.
    const frameHeight = this.view.initHeight - list.height;
    const neededHeight = frameHeight + (list.scrollPane?.contentHeight ?? 0);
    this.view.height = Math.min(this.view.initHeight, Math.max(neededHeight, MIN_HEIGHT));
  }

  /** Shows the text in a tip that is as large as the text. */
  fillTip(text: string): void {
    const title = this.view.getChild('title');
    const longestLineWidth = Math.max(...text.split('\n').map((line) => measureText(line, title.fontSize, title.font)));
    this.view.width = Math.min(Math.ceil(longestLineWidth) + TIP_BORDER_X + 2, TIP_WIDTH);
    title.text = text;
    this.view.height = title.height + TIP_BORDER_Y;
  }
}
