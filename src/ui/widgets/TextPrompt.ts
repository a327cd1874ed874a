import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { TemplateReader } from '../../core/TemplateReader';
import { ComponentBasis } from '../framework/ComponentBasis';
import type { TextPromptParam } from './TextPromptParam';
import { TextPromptUIData } from './TextPromptUIData';

type Float = UiOf<'Common/Com_FloatText'>;
type Line = UiOf<'Common/Com_FloatText.list_ShowFloat_item'>;

const MAX_TEXTS = 7;
/** Values of `moveType`. */
enum Movement {
  GAIN,
  LOSS,
  ORDINARY,
}
/** Value of `type` for a gain. Used if the record has no `moveType`. */
const GAIN_TYPE = 1;
/** Transition for each `Movement`. */
const TRANSITIONS = ['t_hideAnim', 't_propsdown', 't_propscommon'] as const;
/** Page of the controller "status", which colors the text, for each `Movement`. */
const STATUS_PAGES = [1, 2, 0];

/** The lines of a text, each with the page of the controller "status" for its color. */
function linesOf(record: TextPromptParam, movement: Movement): { des: string; colorPage: number }[] {
  if (record instanceof TextPromptUIData)
    return record.textType.map(({ des, moveType }) => ({ des, colorPage: moveType + 1 }));
  const texts = record.des.split('\n');
  const endsWithLineBreak = texts.at(-1) === '';
  if (endsWithLineBreak) texts.pop();
  return texts.map((des) => ({ des, colorPage: STATUS_PAGES[movement] ?? 0 }));
}

const wordsOf = (item: Float): string =>
  item
    .getChild('list_ShowFloat')
    .children.map((line) => (line as Line).getChild('title').text)
    .join('\n');

/** Shows up to seven floating texts at once. An eighth text replaces the oldest one. */
export class TextPrompt extends ComponentBasis {
  static inst: TextPrompt | null = null;

  /** The texts on the screen, the oldest one first, and the components that are not in use. */
  readonly m_Float: Float[] = [];
  readonly m_HideFloat: Float[] = [];

  constructor() {
    super();
    TextPrompt.inst = this;
    this.touchable = false;
    for (let i = 0; i < MAX_TEXTS; i++) {
      const item = UiPackage.createComponent('Common/Com_FloatText')!;
      item.name = `float${i}`;
      item.setPivot(0.5, 0.5, true);
      this.m_HideFloat.push(item);
    }
  }

  static HideAll(): void {
    const { inst } = TextPrompt;
    while (inst?.m_Float.length) inst.removeprompt(inst.m_Float[0]);
  }

  /** Shows a floating text. Texts of the same feature replace each other. */
  override onDisplay(record: TextPromptParam | null = null): boolean {
    if (!record || record.isBack()) return false;
    // Each prompt owns its record: return the previous one to the pool.
    (this.m_PanelData as TextPromptParam | null)?.recover();
    super.onDisplay(record);
    stage.on('resize', this, this.resize);
    this.resize();
    if (record.LgID) record.des = TemplateReader.getLanguageById(record.LgID);
    if (!record.des) return false;

    const { functionID: feature, moveType, type, x, y } = record;
    if (feature) for (const shown of [...this.m_Float]) if (shown.data === feature) this.removeprompt(shown);
    // If all components are in use, the new text replaces the oldest one.
    const float = this.m_HideFloat.shift() ?? this.m_Float.shift()!;
    this.m_Float.push(float);
    this.addChild(float);
    float.setXY(x, y);
    float.data = feature;
    const movement = moveType ?? (type === GAIN_TYPE ? Movement.GAIN : Movement.ORDINARY);
    this.fillLines(float, record, movement);
    // Repeated taps on a locked button show the same text again.
    const repeated = this.m_Float.find((shown) => shown !== float && wordsOf(shown) === wordsOf(float));
    if (repeated && movement === Movement.ORDINARY) this.removeprompt(repeated);
    // Moves the earlier texts up.
    this.makeRoom(float);

    // `removeprompt` ends the text after its movement.
    this.stopMovement(float);
    float.getChild('list_ShowFloat').alpha = 1;
    const name = TRANSITIONS[movement];
    if (name) float.getTransition(name).play(Callback.of(this, this.removeprompt, [float]));
    else report(`没有这种移动类型 moveType:${movement}`);
    return true;
  }

  resize(): void {
    this.setXY(stage.width / 2, stage.height / 2);
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    for (const item of [...this.m_Float, ...this.m_HideFloat]) item.setScale(scale, scale);
  }

  removeprompt(item: Float): void {
    const index = this.m_Float.indexOf(item);
    if (index < 0) return;
    this.stopMovement(item);
    item.removeFromParent();
    item.getChild('list_ShowFloat').numItems = 0;
    this.m_Float.splice(index, 1);
    this.m_HideFloat.push(item);
  }

  /** Moves earlier texts up that the new one would cover. */
  private makeRoom(float: Float): void {
    const halfHeightOf = (item: Float) => (item.height * item.scaleY) / 2;
    const bottom = float.y + halfHeightOf(float);
    let top = float.y - halfHeightOf(float);
    const earlier = this.m_Float.filter((shown) => shown !== float && shown.y - halfHeightOf(shown) < bottom);
    for (const shown of earlier.reverse()) {
      shown.y = Math.min(shown.y, top - halfHeightOf(shown));
      top = shown.y - halfHeightOf(shown);
    }
  }

  /**
   * Shows the lines of a text, in the color for a gain, a loss or an ordinary text. A `TextPromptUIData` gives each
   * line its own color.
   */
  private fillLines(item: Float, record: TextPromptParam, movement: Movement): void {
    const lines = linesOf(record, movement);
    const list = item.getChild('list_ShowFloat');
    item.height = Math.max(lines.length, 1) * item.initHeight;
    list.itemRenderer = (index, line) => {
      line.setPage('status', lines[index].colorPage);
      line.getChild('title').text = lines[index].des;
    };
    list.numItems = lines.length;
  }

  private stopMovement(item: Float): void {
    for (const name of TRANSITIONS) item.getTransition(name).stop();
  }
}
