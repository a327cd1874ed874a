import { numberSetting } from '../../core/numberSetting';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { timer } from '../../engine/Timers';
import { QF_Window } from '../../ui/framework/QF_Window';
import { HegemonyScene } from './HegemonyScene';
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

/** Pages of the controller `c_type`: what the player's side can win. */
enum Goal {
  PLACE_IN_THRONE_GROUP,
  THRONE,
  PRIZES,
}

/** On the first evening the legions fight for a place in the group that fights for the throne on the second evening. */
function goalPage(family: Family): Goal {
  const dynasty = DynastyLogic.inst.m_data;
  const isFirstEvening = dynasty.getCurState() === 1;
  if (family === Family.FOUR_SERVERS || isFirstEvening) return Goal.PLACE_IN_THRONE_GROUP;
  const isInSecondGroup = dynasty.getGroupIdx() === 1;
  return isInSecondGroup ? Goal.PRIZES : Goal.THRONE;
}

/** Window with the rules of the king war. When the player closes it, he chooses his teams. */
export class HMapkingwartip extends QF_Window<'Resource/HMapkingwartip'> {
  private paragraphs: string[] = [];

  constructor() {
    super('Resource/HMapkingwartip');
    this.view.getChild('lst_title').setRenderer(this, (index, row) => {
      const text = row.getChild('title');
      text.text = this.paragraphs[index];
      row.height = Math.max(30, text.textHeight + 6);
    });
  }

  /** Shows the rules of the war on this map, and what the player's side can win this evening. */
  override onDisplay(record: HMapkingwartipData | null = null): boolean {
    super.onDisplay(record);
    const family = ResouMapData.inst.getMapType();
    const { page, text } = RULE_TEXTS[family];
    this.view.setPage('c_state', page);
    // "|" separates the lines of a paragraph.
    this.paragraphs = TemplateReader.getLanguageById(text)
      .split(/\\n|\n/)
      .map((paragraph) => paragraph.replaceAll('|', '\n'))
      .filter(Boolean);
    this.view.getChild('lst_title').numItems = this.paragraphs.length;
    this.view.setPage('c_type', goalPage(family));
    // On the first visit, a tap outside closes the window only after a while, so that the player reads the rules.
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
