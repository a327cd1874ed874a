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
import { TacticalData } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalCardComParam } from './TacticalParams';
import { uidAt } from './tacticParts';
import { tacticOf } from './tacticRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { HEROES, methodRow } from './tacticRows';
import { SEEN_SITES, isCanActPosByPos, isHaveRedByPos } from './tacticDots';

const EMPTY_TEXT = 212016;
const BONUS_TEXT = 212018;
const UNLOCK_TEXT = 212017;
/** Kinds of portraits: `type` of `ComHero`. */
const HERO_PORTRAIT = 1;
const TROOP_PORTRAIT = 3;

enum CardPage {
  LOCKED,
  EMPTY,
  TAKEN,
}

/** The card of one site (position for one unit) of a tactic. */
export class TacticalCardCom {
  private id = 0;

  constructor(private readonly view: UiOf<'Bag/site_card'>) {
    view.onClick(this, this.press);
  }

  private get record() {
    return TacticalData.inst.MapTactical[tacticOf(this.id)];
  }

  /**
   * Shows the site (position for one unit) with this `id`: its price if it is locked, otherwise the unit there with its
   * bonus, and the conditions that give a higher bonus.
   */
  onDisplay({ id }: Pick<TacticalCardComParam, 'id'>): void {
    this.id = id;
    const { view } = this;
    const site = methodRow(id);
    const isForHeroes = Number(site?.type) === HEROES;
    const isLocked = !this.record?.siteInfos[id];
    view.setPage('c_type', !isForHeroes);
    // Whether the player can pay for the site, or put a better unit on it.
    const hasRedDot = isLocked ? isCanActPosByPos(id) : isHaveRedByPos(id);
    view.showRedPoint(hasRedDot);
    if (isLocked) showPrice(view.getChild('com_cost1'), String(site?.cost));
    const unit = uidAt(this.record, id);
    if (unit) this.showUnit(unit, isForHeroes);
    else this.showNoUnit(isLocked);
    this.showConditions(splitList(site?.bantext_little, '/'));
    // The red dot of a locked site disappears once the player has seen the price.
    if (isLocked) this.markPriceSeen();
  }

  /** Shows the hero or troop type that is on the site, with its bonus. */
  private showUnit(uid: number, isHero: boolean): void {
    const { view } = this;
    view.setPage('c_state', CardPage.TAKEN);
    ComHero.create({ com: view.getChild('com_head'), heroUID: uid, type: isHero ? HERO_PORTRAIT : TROOP_PORTRAIT });
    const bonus = TacticalData.inst.getBanCondition(this.id)?.basePercent ?? 0;
    view.getChild('text_name').text = TemplateReader.getLanguageById2(BONUS_TEXT, bonus);
  }

  private showNoUnit(isLocked: boolean): void {
    this.view.setPage('c_state', isLocked ? CardPage.LOCKED : CardPage.EMPTY);
    this.view.getChild('text_name').text = TemplateReader.getLanguageById(EMPTY_TEXT);
  }

  /** Lists the conditions of the site. Those that its unit meets have another colour. */
  private showConditions(texts: readonly string[]): void {
    const met = TacticalData.inst.getBanCondition(this.id)?.aryCondition;
    const list = this.view.getChild('lst_ban');
    list.itemRenderer = (index: number, item: UiOf<'Bag/site_card.lst_ban_item'>) => {
      item.getChild('title').text = (index ? ' ' : '') + texts[index];
      item.setPage('c_color', (met?.[index] ?? 0) > 0);
    };
    list.numItems = texts.length;
  }

  private markPriceSeen(): void {
    const seenSites = GameLocalStorage.getJSON<number[]>(SEEN_SITES) ?? [];
    if (!seenSites.includes(this.id)) GameLocalStorage.setJSON(SEEN_SITES, [...seenSites, this.id]);
  }

  /**
   * Called when the player taps a site (position for one unit) of the tactic: lets him choose a unit, or unlock the
   * site if it is locked.
   */
  private press(): void {
    const { id } = this;
    const isUnlocked = !!this.record?.siteInfos[id];
    if (isUnlocked) {
      openPanel(PanelManageIdx.TACTICAL_CARDCHANGE, { id });
      return;
    }
    const gold = costCount(methodRow(id)?.cost);
    const unlock = () => {
      if (!CharData.isShortOfGold(gold)) TacticalLogic.sendTacticalUnlockAssistedSiteReq(id);
    };
    const isFree = !gold;
    if (isFree) {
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
