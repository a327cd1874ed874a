import { numberSetting } from '../../core/numberSetting';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { timer } from '../../engine/Timers';
import { QF_Window } from '../../ui/framework/QF_Window';
import { HegemonyScene } from '../HegemonyScene';
import { ResouMapData } from '../ResouMapData';
import { Family } from '../sides';
import type { HMapkingwartipData } from './HMapkingwartipData';

const LOCK_MS_SETTING = 802035;
const RULE_TEXTS = {
  [Family.TREASURE]: { page: 0, text: 9900154 },
  [Family.KING_WAR]: { page: 0, text: 9900154 },
  [Family.SEASON]: { page: 1, text: 9900199 },
  [Family.FOUR_SERVERS]: { page: 2, text: 9900247 },
} as const;

/** Window with the rules of the king war. When the player closes it, he chooses his teams. */
export class HMapkingwartip extends QF_Window<'Resource/HMapkingwartip'> {
  private lines: string[] = [];

  constructor() {
    super('Resource/HMapkingwartip');
    this.view.getChild('lst_title').setRenderer(this, (index, row) => {
      const text = row.getChild('title');
      text.text = this.lines[index];
      row.height = Math.max(30, text.textHeight + 6);
    });
  }

  override onDisplay(record: HMapkingwartipData | null = null): boolean {
    super.onDisplay(record);
    const family = ResouMapData.inst.getMapType();
    const { page, text } = RULE_TEXTS[family];
    this.view.setPage('c_state', page);
    this.lines = TemplateReader.getLanguageById(text)
      .split(/\\n|\n/)
      .map((line) => line.replaceAll('|', '\n'))
      .filter(Boolean);
    this.view.getChild('lst_title').numItems = this.lines.length;
    const dynasty = DynastyLogic.inst.m_data;
    const isOpen = family === Family.FOUR_SERVERS || dynasty.getCurState() === 1;
    this.view.setPage('c_type', isOpen ? 0 : dynasty.getGroupIdx() === 1 ? 2 : 1);
    if (record?.isDelaClos) {
      this.MaskClick = false;
      timer.once(numberSetting(LOCK_MS_SETTING), this, () => (this.MaskClick = true));
    }
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    this.MaskClick = true;
    HegemonyScene.shown?.createTeam();
  }
}
