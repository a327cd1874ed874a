import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { describe, pictureOf } from './conditionTexts';
import { inCity } from './city/inCity';
import { type Need, isMet } from './tech/techConditions';

const GET_TEXT = 105038;

interface Links {
  /** The player wants to see another technology. */
  onTech: (techID: number) => void;
  /** The player goes to a building of his city. */
  onLeave: () => void;
}

/**
 * The conditions for the next level of a technology: buildings, other technologies and resources. Each has a button
 * that helps to meet it.
 */
export class NeedList {
  needs: Need[] = [];

  constructor(
    private readonly list: UiList,
    private readonly links: Links,
  ) {
    list.setRenderer(this, this.drawNeed);
  }

  show(needs: Need[]): void {
    this.needs = needs.sort((a, b) => rank(a) - rank(b));
    this.list.numItems = needs.length;
  }

  /** Shows a condition for the next level, with a button that helps to meet it. */
  private drawNeed(index: number, row: UiOf<'Tech/TechUplevel.lst_cost_item'>): void {
    const need = this.needs[index];
    const isTech = 'techID' in need;
    const isMissing = !isMet(need);
    row.setPage('c_icon', isTech);
    row.setPage('c_condition', isMissing);
    if (isTech) row.getChild('com_icon').getChild('lod_icon').url = ResConfig.getTechTreeIconUrl(need.techID);
    else row.getChild('lod_icon').url = pictureOf(need);
    row.getChild('text_des').text = describe(need);
    const jumpButton = row.getChild('btn_jump');
    jumpButton.visible = isMissing;
    jumpButton.title = TemplateReader.getLanguageById('itemID' in need ? GET_TEXT : Text.GO);
    jumpButton.offAll(this);
    jumpButton.onClick(this, () => this.onJump(need));
  }

  /** Helps to meet a condition: shows where to get a resource, or leads to the needed technology or building. */
  private onJump(need: Need): void {
    if ('itemID' in need) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: need.itemID, demandNum: need.itemNum });
    } else if ('techID' in need) {
      this.links.onTech(need.techID);
    } else {
      this.links.onLeave();
      inCity(() => GameEventManager.event(E.BUILD_OPEN_BUILD_UPLEVEL, need.buildID));
    }
  }
}

/** Sort order of the conditions: buildings, then other conditions that are not met, then those that are met. */
function rank(need: Need): number {
  if ('buildID' in need) return 0;
  const isTech = 'techID' in need;
  if (isMet(need)) return isTech ? 3 : 4;
  return isTech ? 1 : 2;
}
