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

const MAX_TEXTS = 7;
const TRANSITIONS = ['t_hideAnim', 't_propsdown', 't_propscommon'] as const;
/** Page of the controller "status" for each `moveType`: a gain, a loss, an ordinary text. */
const STATUS_PAGES = [1, 2, 0];

/** Shows up to seven floating texts at once. An eighth text replaces the oldest one. */
export class TextPrompt extends ComponentBasis {
  static inst: TextPrompt | null = null;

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

  override onDisplay(record: TextPromptParam | null = null): boolean {
    if (!record || record.isBack()) return false;
    (this.m_PanelData as TextPromptParam | null)?.recover();
    super.onDisplay(record);
    stage.on('resize', this, this.resize);
    this.resize();
    if (record.LgID) record.des = TemplateReader.getLanguageById(record.LgID);
    if (!record.des) return false;
    if (record.functionID)
      for (const item of [...this.m_Float]) if (item.data === record.functionID) this.removeprompt(item);
    const item = this.m_HideFloat.shift() ?? this.m_Float.shift()!;
    this.m_Float.push(item);
    this.addChild(item);
    item.setXY(record.x, record.y);
    item.data = record.functionID;
    const movement = record.moveType ?? (record.type === 1 ? 0 : 2);
    this.fill(item, record, movement);
    this.move(item, movement);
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
    this.stop(item);
    item.removeFromParent();
    item.getChild('list_ShowFloat').numItems = 0;
    this.m_Float.splice(index, 1);
    this.m_HideFloat.push(item);
  }

  private fill(item: Float, record: TextPromptParam, movement: number): void {
    const texts = record.des.split('\n');
    if (texts.at(-1) === '') texts.pop();
    const lines =
      record instanceof TextPromptUIData
        ? record.textType.map(({ des, moveType }) => ({ des, look: moveType + 1 }))
        : texts.map((des) => ({ des, look: STATUS_PAGES[movement] ?? 0 }));
    const list = item.getChild('list_ShowFloat');
    item.height = Math.max(lines.length, 1) * item.initHeight;
    list.itemRenderer = (index, line) => {
      line.setPage('status', lines[index].look);
      line.getChild('title').text = lines[index].des;
    };
    list.numItems = lines.length;
  }

  private move(item: Float, movement: number): void {
    this.stop(item);
    item.getChild('list_ShowFloat').alpha = 1;
    const name = TRANSITIONS[movement];
    if (name) item.getTransition(name).play(Callback.of(this, this.removeprompt, [item]));
    else report(`没有这种移动类型 moveType:${movement}`);
  }

  private stop(item: Float): void {
    for (const name of TRANSITIONS) item.getTransition(name).stop();
  }
}
