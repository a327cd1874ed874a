/*
 * Fills a help window with two lists: the rules, one per line of a language text, and the
 * strengths of the current army, separated by "$". Both take the same path: the pieces go into an
 * array, then `numItems` is set, and the renderers bound in the constructor read the array by
 * index. The message about the army refills only the strengths.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { HELP_SEEN } from './DemonArmy';

const TITLE_TEXT = 9900102;
const RULES_TEXT = 9900219;
const MARGIN = 10;

/** The rules of the fight, and the strengths of today's army. */
export class DemonArmyDescription extends QF_Window<'AcEvent/win_Help'> {
  private rules: string[] = [];
  private armyStrengths: string[] = [];

  constructor() {
    super('AcEvent/win_Help');
    this.view.getChild('lst_title').setRenderer(this, this.drawRule);
    this.view.getChild('list_buff').setRenderer(this, this.drawStrength);
  }

  /** Shows the rules. Once the player has seen them, they no longer open by themselves. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.rules = splitList(TemplateReader.getLanguageById(RULES_TEXT), '\n');
    view.getChild('text_title').text = TemplateReader.getLanguageById(TITLE_TEXT);
    view.getChild('lst_title').numItems = this.rules.length;
    this.showArmyStrengths();
    // Each day another army comes.
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_DemonArmyTrialInfoReq, this, this.showArmyStrengths);
    GameLocalStorage.setItem(HELP_SEEN, '1');
    return true;
  }

  private showArmyStrengths(): void {
    this.armyStrengths = splitList(EveDemonArmyData.inst.currDInvasionTM?.desc, '$');
    // The array must be replaced before the count is set, since `drawStrength` indexes it without
    // a check.
    this.view.getChild('list_buff').numItems = this.armyStrengths.length;
  }

  private drawRule(index: number, row: UiOf<'AcEvent/win_Help.lst_title_item'>): void {
    const title = row.getChild('title');
    // "|" separates the paragraphs of a rule.
    title.text = this.rules[index].replaceAll('|', '\n');
    // The height follows the wrapped text, so it can be measured only after the text is set: a
    // text 60 high gives a row of 70.
    row.height = title.textHeight + MARGIN;
  }

  /**
   * Only the first two parts are used, so a further "|" inside the text would cut off what follows
   * it.
   */
  private drawStrength(index: number, row: UiOf<'AcEvent/win_Help.list_buff_item'>): void {
    // "icon|text"
    const [icon, strength] = this.armyStrengths[index].split('|');
    row.getChild('icon').url = icon;
    row.getChild('title').text = strength;
  }
}
