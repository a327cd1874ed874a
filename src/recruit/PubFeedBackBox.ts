import { explain } from '../core/explain';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { getLvAry, levelRows, showBonuses, showHeroes } from './levelRules';
import { PubLogic } from './PubLogic';

const FREE_TITLE_TEXT = 702280;
const PAID_TITLE_TEXT = 702279;
const DRAWS_LEFT_TEXT = 702278;
const NEW_AT_TEXT = 702304;
const RULES_TEXT = 9900184;
const FREE = 1;
const PAID = 2;
const DOT = 2;

/** Window with the benefits and rewards of each recruit level, which rises with the number of draws. */
export class PubFeedBackBox extends QF_Window<'Pub/Com_box'> {
  private needGold = 0;

  constructor() {
    super('Pub/Com_box');
    const { view } = this;
    view.getChild('btn_buy1').onClick(this, () => PubLogic.sendGetRecruitLevelReward(FREE));
    view.getChild('btn_buy2').onClick(this, this.buy);
    view.getChild('btn_des').onClick(this, () => openPanel(PanelManageIdx.PUB_FEED_BACK));
    const tip = view.getChild('btn_tip');
    tip.onClick(this, () => explain(RULES_TEXT, tip));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.update);
    this.update();
    return true;
  }

  private buy(): void {
    if (!CharData.isShortOfGold(this.needGold)) PubLogic.sendGetRecruitLevelReward(PAID);
  }

  update(): void {
    const { view } = this;
    const rows = levelRows();
    const top = rows.length;
    const { recuitLv, freeRecuLv, paidRecuLv, recruitCount } = PubLogic.inst.m_data;
    const free = rows[Math.min(freeRecuLv, top - 1)];
    const paid = rows[Math.min(paidRecuLv, top - 1)];
    view.getChild('text_feedback').text = TemplateReader.getLanguageById(FREE_TITLE_TEXT, [
      Math.min(freeRecuLv + 1, top),
    ]);
    view.getChild('text_feedback1').text = TemplateReader.getLanguageById(PAID_TITLE_TEXT, [
      Math.min(paidRecuLv + 1, top),
    ]);
    view.getChild('text_des').text = TemplateReader.getLanguageById(DRAWS_LEFT_TEXT, [paid?.data - recruitCount]);
    view.setPage('c_state', paidRecuLv >= top ? 2 : paidRecuLv >= recuitLv ? 1 : 0);
    view.getChild('btn_buy1').enabled = freeRecuLv < recuitLv;
    view.getChild('btn_buy2').enabled = paidRecuLv < recuitLv;
    view.getChild('btn_buy1').showRedPoint(PubLogic.isFreeReward(), DOT);
    showRewardSlots(view.getChild('lst_reward1'), free?.reward);
    showRewardSlots(view.getChild('lst_reward2'), paid?.reward2);
    this.needGold = costCount(paid?.cost);
    const price = view.getChild('lab_cost');
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    price.title = String(this.needGold);
    const next = Math.min(recuitLv + 1, top);
    view.getChild('text_now').text = `Lv.${recuitLv}`;
    view.getChild('text_next').text = `Lv.${next}`;
    showBonuses(view.getChild('list_now'), rows[recuitLv - 1]);
    showBonuses(view.getChild('list_next'), rows[next - 1]);
    this.showNewHeroes(recuitLv, top);
  }

  private showNewHeroes(level: number, top: number): void {
    const { view } = this;
    const later = getLvAry().filter((hero) => hero.level > level);
    const next = later[0]?.level;
    view.setPage('c_type', level >= top ? 2 : next ? 0 : 1);
    view.getChild('text_unlock').text = next ? TemplateReader.getLanguageById(NEW_AT_TEXT, [next]) : '';
    showHeroes(
      view.getChild('list_hero'),
      later.filter((hero) => hero.level === next),
    );
  }
}

function showRewardSlots(list: { itemRenderer: unknown; numItems: number }, text: unknown): void {
  const rewards = splitList(text);
  list.itemRenderer = (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, rewards[index]);
  list.numItems = rewards.length;
}
