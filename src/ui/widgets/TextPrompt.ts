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
/** How a text moves: the values of `moveType` in the record. */
enum Movement {
  GAIN,
  LOSS,
  ORDINARY,
}
/** Transition for each `Movement`. */
const TRANSITIONS = ['t_hideAnim', 't_propsdown', 't_propscommon'] as const;
/** Older callers set `type` instead of `moveType`. Its value for a gain. */
const GAIN_TYPE = 1;

/** Pages of the controller "status": the color of a line. */
enum LineColor {
  ORDINARY,
  GAIN,
  LOSS,
  SPECIAL,
}
/** Color of a text for each `Movement`. */
const COLORS = [LineColor.GAIN, LineColor.LOSS, LineColor.ORDINARY];

/** The lines of a text. In a `TextPromptUIData`, each line has a color of its own. */
function linesOf(record: TextPromptParam, movement: Movement): { des: string; color: LineColor }[] {
  if (record instanceof TextPromptUIData)
    // The `moveType` of a line is 0 for a gain, 1 for a loss, and 2 for a special line.
    return record.textType.map(({ des, moveType }) => ({ des, color: LineColor.GAIN + moveType }));
  const texts = record.des.split('\n');
  const endsWithLineBreak = texts.at(-1) === '';
  if (endsWithLineBreak) texts.pop();
  return texts.map((des) => ({ des, color: COLORS[movement] ?? LineColor.ORDINARY }));
}

const wordsOf = (float: Float): string =>
  float
    .getChild('list_ShowFloat')
    .children.map((line) => (line as Line).getChild('title').text)
    .join('\n');

/** Shows up to seven floating texts at once. An eighth text replaces the oldest one. */
export class TextPrompt extends ComponentBasis {
  static inst: TextPrompt | null = null;

  /** The texts on the screen, the oldest one first. */
  readonly m_Float: Float[] = [];
  /** Components for further texts. */
  readonly m_HideFloat: Float[] = [];

  constructor() {
    super();
    TextPrompt.inst = this;
    this.touchable = false;
    for (let i = 0; i < MAX_TEXTS; i++) {
      const float = UiPackage.createComponent('Common/Com_FloatText')!;
      float.name = `float${i}`;
      float.setPivot(0.5, 0.5, true);
      this.m_HideFloat.push(float);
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
    const movement = moveType ?? (type === GAIN_TYPE ? Movement.GAIN : Movement.ORDINARY);
    if (feature) for (const shown of [...this.m_Float]) if (shown.data === feature) this.removeprompt(shown);
    // If all components are in use, the new text replaces the oldest one.
    const float = this.m_HideFloat.shift() ?? this.m_Float.shift()!;
    this.m_Float.push(float);
    this.addChild(float);
    float.setXY(x, y);
    float.data = feature;
    this.fillLines(float, record, movement);

    // Repeated taps on a locked button show the same text again: removes the earlier one.
    const repeated = this.m_Float.find((shown) => shown !== float && wordsOf(shown) === wordsOf(float));
    if (repeated && movement === Movement.ORDINARY) this.removeprompt(repeated);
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
    for (const float of [...this.m_Float, ...this.m_HideFloat]) float.setScale(scale, scale);
  }

  removeprompt(float: Float): void {
    const index = this.m_Float.indexOf(float);
    if (index < 0) return;
    this.stopMovement(float);
    float.removeFromParent();
    float.getChild('list_ShowFloat').numItems = 0;
    this.m_Float.splice(index, 1);
    this.m_HideFloat.push(float);
  }

  /** Moves earlier texts up that the new one would cover. */
  private makeRoom(float: Float): void {
    const halfHeightOf = ({ height, scaleY }: Float) => (height * scaleY) / 2;
    const bottom = float.y + halfHeightOf(float);
    let top = float.y - halfHeightOf(float);
    const earlier = this.m_Float.filter((shown) => shown !== float && shown.y - halfHeightOf(shown) < bottom);
    for (const shown of earlier.reverse()) {
      shown.y = Math.min(shown.y, top - halfHeightOf(shown));
      top = shown.y - halfHeightOf(shown);
    }
  }

  private fillLines(float: Float, record: TextPromptParam, movement: Movement): void {
    const lines = linesOf(record, movement);
    const list = float.getChild('list_ShowFloat');
    float.height = Math.max(lines.length, 1) * float.initHeight;
    list.itemRenderer = (index, line) => {
      line.setPage('status', lines[index].color);
      line.getChild('title').text = lines[index].des;
    };
    list.numItems = lines.length;
  }

  private stopMovement(float: Float): void {
    for (const name of TRANSITIONS) float.getTransition(name).stop();
  }
}
