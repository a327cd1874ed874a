import { costCount } from '../../core/costs';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComHero } from '../../ui/widgets/ComHero';
import { showPrice } from '../../ui/widgets/costLine';
import { HEROES, methodRow, SEEN_SITES, TacticalData } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardComParam } from './TacticalParams';
import { uidAt } from './tacticParts';
import { tacticOf } from './tacticRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const EMPTY_TEXT = 212016;
const BONUS_TEXT = 212018;
const UNLOCK_TEXT = 212017;
const LOCKED_PAGE = 0;
const EMPTY_PAGE = 1;
const TAKEN_PAGE = 2;

/** The card of one site (position for one unit) of a tactic. */
export class TacticalCardCom {
  private id = 0;

  constructor(private readonly view: UiOf<'Bag/site_card'>) {
    view.onClick(this, this.press);
  }

  private get record() {
    return TacticalData.inst.MapTactical[tacticOf(this.id)];
  }

  onDisplay({ id }: Pick<TacticalCardComParam, 'id'>): void {
    this.id = id;
    const { view } = this;
    const { inst } = TacticalData;
    const row = methodRow(id);
    const type = Number(row?.type);
    const uid = uidAt(this.record, id);
    const prop = inst.getBanCondition(id);
    const locked = !this.record?.siteInfos[id];
    view.setPage('c_type', type === HEROES ? 0 : 1);
    view.setPage('c_state', uid ? TAKEN_PAGE : locked ? LOCKED_PAGE : EMPTY_PAGE);
    view.showRedPoint(locked ? inst.isCanActPosByPos(id) : inst.isHaveRedByPos(id));
    if (uid)
      ComHero.create({
        com: view.getChild('com_head'),
        heroUID: uid,
        type: type === HEROES ? 1 : 3,
      });
    if (locked) this.showPrice(String(row?.cost));
    view.getChild('text_name').text = uid
      ? TemplateReader.getLanguageById2(BONUS_TEXT, prop?.basePercent ?? 0)
      : TemplateReader.getLanguageById(EMPTY_TEXT);
    const conditions = splitList(row?.bantext_little, '/');
    const list = view.getChild('lst_ban');
    list.itemRenderer = (index: number, item: UiOf<'Bag/site_card.lst_ban_item'>) => {
      item.getChild('title').text = (index ? ' ' : '') + conditions[index];
      item.setPage('c_color', (prop?.aryCondition?.[index] ?? 0) > 0);
    };
    list.numItems = conditions.length;
  }

  /** Shows the price of a locked site and stores that the player has seen it, which removes the red dot. */
  private showPrice(cost: string): void {
    showPrice(this.view.getChild('com_cost1'), cost);
    const seen = GameLocalStorage.getJSON<number[]>(SEEN_SITES) ?? [];
    if (!seen.includes(this.id)) GameLocalStorage.setJSON(SEEN_SITES, [...seen, this.id]);
  }

  private press(): void {
    const { id } = this;
    if (this.record?.siteInfos[id]) {
      openPanel(PanelManageIdx.TACTICAL_CARDCHANGE, { id });
      return;
    }
    const gold = costCount(methodRow(id)?.cost);
    const unlock = () => {
      if (!CharData.isShortOfGold(gold)) TacticalLogic.sendTacticalUnlockAssistedSiteReq(id);
    };
    if (!gold) {
      unlock();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      PanelId: PanelManageIdx.TACTICAL_DETAIL,
      content: TemplateReader.getLanguageById2(UNLOCK_TEXT, gold),
      okHandler: Callback.of(null, unlock),
    });
  }
}
