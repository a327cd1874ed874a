import { ComFunConfig } from '../../../core/ComFunConfig';
import { costCount } from '../../../core/costs';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { TimeUtil } from '../../../core/TimeUtil';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { EXCHANGE_SEEN } from '../../heroes/skillExchange';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { type Fate, fateOf, propLines, showCompanions, showOwnHero, skillDesc } from '../shared/fates';
import { press } from '../shared/press';
import { explainSkill, Look, showSkillOf } from '../shared/skillCell';
import { Page } from '../../../ui/framework/Page';
import { Exchange, type ExchangePlace, exchangePlace, exchangeSetting } from './exchange';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

type FateRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_Fate_item'>;
type SkillRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_skill_item'>;

const { API } = Proto;
const fataMaxLv = GameDataConfig.HERO_MAX_FATE_LENGTH;
const FATE_TAB = 1;
const SKILL_TAB = 2;
const ASK_CANCEL_TEXT = 110255;
const ASK_UNLOCK_TEXT = 110256;
const WAIT_TEXT = 110257;
const REASON_TEXTS: Partial<Record<Exchange, TextId>> = {
  [Exchange.needsStar]: 110259,
  [Exchange.forSale]: 110259,
  [Exchange.notLearned]: 110260,
  [Exchange.nobody]: 110261,
};
const ACTIVATED = 0;
const CANCEL = 1;

/** Level and price of a bond, and whether the player can raise it. */
function getIsAcTive(fate: Fate): {
  level: number;
  active: boolean;
  open: boolean;
  price: number;
  affordable: boolean;
} {
  const level = HeroData.getHeroFateLv(fate.id);
  const heroes = fate.heroes.map((id) => HeroData.getHeroAttributes(id));
  const complete = heroes.every((hero) => !!hero);
  const price = costCount(fate.costs[level]);
  return {
    level,
    price,
    active: complete && level > 0,
    affordable: CharData.silver >= price,
    open: complete && level < fataMaxLv && !!fate.costs[level] && heroes.every((hero) => hero!.star > level - 1),
  };
}

/** Bonds between heroes, and skills that related heroes exchange. */
export class HeroInfoUI_Fate extends Page<'Hero3/HeroInfoUI_Fate'> {
  private _heroAttributes: HeroDataClass | undefined;
  private _FateDataArr: Fate[] = [];
  /** Seconds until a skill can be exchanged again, by the position of the skill. */
  private readonly waitSeconds = new Map<number, number>();

  constructor() {
    super('Hero3/HeroInfoUI_Fate');
    const { view } = this;
    view.getChild('lst_Fate').setVirtual();
    view.getChild('lst_Fate').setRenderer(this, this.onFateRender);
    view.getChild('lst_skill').setRenderer(this, this.onRenderSkill);
    view.getChild('btn_skill1').onClick(this, this.onClickTab, [FATE_TAB]);
    view.getChild('btn_skill2').onClick(this, this.onClickTab, [SKILL_TAB]);
  }

  private get tab(): number {
    return this.view.findController('c_tab')!.selectedIndex;
  }

  setData(hero: HeroDataClass | undefined = this._heroAttributes): void {
    const { view } = this;
    this._heroAttributes = hero;
    GameEventManager.onMsg(API.ProtoHero_HeroOpen3sResonanceLocationReq, this, this.eventUnlockLocation);
    const exchanges = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_CHANGE_SK);
    if (!exchanges || this.tab !== SKILL_TAB) view.setPage('c_tab', exchanges ? FATE_TAB : 0);
    this._FateDataArr = splitList(hero?.heroYuan)
      .map(fateOf)
      .filter((fate) => !!fate);
    view.getChild('lst_Fate').numItems = this._FateDataArr.length;
    view.getChild('empty').visible = !this._FateDataArr.length && this.tab !== SKILL_TAB;
    this.drawSkills();
    this.showTabRedDots();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  UpdataSilver(): void {
    this.view.getChild('lst_Fate').refreshVirtualList();
    this.showTabRedDots();
  }

  private showTabRedDots(): void {
    const { view, _heroAttributes: hero } = this;
    view.getChild('btn_skill1').showRedPoint(!!hero && HeroData.getFateHero(hero));
    view.getChild('btn_skill2').showRedPoint(!!hero && HeroData.getSkChangeRedp(hero));
  }

  onClickTab(tab: number): void {
    this.view.setPage('c_tab', tab);
    this.setData();
    guideDone();
  }

  // List of the hero's bonds

  private onFateRender(index: number, row: FateRow): void {
    const fate = this._FateDataArr[index];
    const hero = this._heroAttributes!;
    const { level, active, open, price, affordable } = getIsAcTive(fate);
    row.getChild('com_xin').setPage('c_star', Math.max(level - 1, 0));
    row.setPage('c_full', level >= fataMaxLv);
    row.setPage('c_active', active);
    row.getChild('text_name').text = fate.name;
    showOwnHero(row.getChild('icon_hero'), hero.id);
    showCompanions(row.getChild('lst_icon'), fate, hero.id);
    const shown = Math.max(level, 1) - 1;
    row.getChild('text_attributes').title = [...propLines(fate.props[shown]), skillDesc(fate.skills[shown])]
      .filter(Boolean)
      .join('\n');
    const cost = row.getChild('text_NNum');
    cost.text = price ? ComFunConfig.frameColorCurrSilver(price) : '';
    row.getChild('lod_ItemIcon').url = ResConfig.getUItemIconUrl(
      fate.costs[level]?.split(':')[1] ?? GameDataConfig.RESOURCE_ID_SILVER,
    );
    // Hide the price if the player owns all heroes of the bond but cannot raise the bond now: the star of a hero is too
    // low, or the bond is at its highest level.
    const isShowCon = open || fate.heroes.some((id) => !HeroData.getHeroAttributes(id));
    cost.visible = row.getChild('lod_ItemIcon').visible = isShowCon;
    row.getChild('text_star').text =
      isShowCon || level >= fataMaxLv ? '' : TemplateReader.getLanguageById(Text.NEEDS_STAR, level);
    const button = row.getChild('btn_chakan_ltx');
    button.enabled = open;
    button.showRedPoint(open && affordable);
    press(button, this, () => this.ShowFateUi(fate));
    press(row.getChild('btn_more'), this, () => this.openFateDetail(fate.id));
  }

  private openFateDetail(fateID: number): void {
    openPanel(PanelManageIdx.HERO_FATE_DETAIL, { fateID, heroId: this._heroAttributes!.id });
  }

  private ShowFateUi(fate: Fate): void {
    const { level, open, price, affordable } = getIsAcTive(fate);
    if (!open) return;
    if (!affordable) {
      HeroData.getMoneyFrom(price);
      return;
    }
    const now = Math.max(level, 1) - 1;
    HeroLogic.sendHeroUpFate(fate.id, {
      id: this._heroAttributes!.id,
      lv: this._heroAttributes!.lv,
      name: fate.name,
      star: level,
      maxLv: fate.props.length,
      lastProp: fate.props[now],
      lastskillId: fate.skills[now] ?? 0,
      ...(level === ACTIVATED ? {} : { newProp: fate.props[level], newskillId: fate.skills[level] ?? 0 }),
    });
  }

  // Skills that the hero exchanges with others

  private drawSkills(): void {
    this.waitSeconds.clear();
    const seen = Number(ComFunConfig.LoadLocalUserData(EXCHANGE_SEEN)) || 0;
    this.canHighlight = !(seen > 0 && TimeUtil.isToday(seen));
    this.hasHighlighted = false;
    this.view.getChild('lst_skill').numItems = this._heroAttributes?.uid ? this._heroAttributes.FSkId.length : 0;
    if (!this.hasHighlighted || this.tab !== SKILL_TAB) return;
    ComFunConfig.SaveLocalUserData(EXCHANGE_SEEN, String(Math.floor(TimeUtil.curStimeStamp)));
    GameEventManager.event(GameEventType.HERO_RED_POINT);
  }

  /** Whether skills that can be exchanged are highlighted now. The page highlights them only once a day. */
  private canHighlight = false;
  private hasHighlighted = false;

  private onRenderSkill(index: number, row: SkillRow): void {
    const hero = this._heroAttributes!;
    const place = exchangePlace(hero, index);
    const { state, partner, restSeconds } = place;
    row.setPage('c_tab', state);
    const exchanged = state === Exchange.exchanged;
    const level = hero.FSkLv[index];
    const barred = state === Exchange.forSale || state === Exchange.notLearned;
    const ownCell = row.getChild('btn_skillslot');
    showSkillOf(
      ownCell,
      exchanged ? hero.id : 0,
      hero.FSkId[index],
      level,
      barred ? Look.barred : level > 0 ? Look.learned : Look.locked,
    );
    ownCell.getChild('comSlot').getChild('txt_mask').text = HeroData.getSkillMask(index, hero.id, 0);
    explainSkill(ownCell, hero.FSkId[index], level);
    if (exchanged) {
      // The second cell shows this hero's own skill, which the hero `partner` uses during the exchange.
      const lent = HeroData.getSkillID(hero.id, index);
      const lentLevel = HeroData.getHeroById(partner)?.FSkLv[index] ?? 0;
      showSkillOf(row.getChild('btn_skillslot2'), partner, lent, lentLevel);
      explainSkill(row.getChild('btn_skillslot2'), lent, lentLevel);
    }
    if (state === Exchange.resting) this.waitSeconds.set(index, restSeconds);
    row.getChild('text_star').text =
      state === Exchange.resting
        ? TemplateReader.getLanguageById(WAIT_TEXT, TimeUtil.numberToTime1(restSeconds))
        : TemplateReader.getLanguageById(REASON_TEXTS[state] ?? 0, exchangeSetting(Setting.EXCHANGE_STARS, index));
    const price = exchangeSetting(Setting.EXCHANGE_PLACE_PRICES, index);
    const cost = row.getChild('com_cost');
    cost.title = ComFunConfig.frameValue(costCount(price));
    ComSlot.setComSlot(cost.getChild('icon'), price, false).setOnClick(false);
    const isHighlighted =
      this.canHighlight &&
      (state === Exchange.forSale ||
        (state === Exchange.free && HeroData.getCanChanged(hero.id, index, hero.potential)));
    this.hasHighlighted ||= isHighlighted;
    const button = row.getChild('btn_skill');
    button.setPage('c_ani', isHighlighted);
    press(button, this, () => this.onClickChange(index, place));
    press(row.getChild('btn_skillchange'), this, () => this.onClickCancel(index));
  }

  private onClickChange(index: number, { state, related }: ExchangePlace): void {
    const { id, potential } = this._heroAttributes!;
    if (state === Exchange.free)
      openPanel(PanelManageIdx.HERO_SKCHANGE, { idx: index, strHero: related.join(','), potential, heroId: id });
    else if (state === Exchange.forSale) {
      const price = costCount(exchangeSetting(Setting.EXCHANGE_PLACE_PRICES, index));
      ask(
        TemplateReader.getLanguageById(ASK_UNLOCK_TEXT, [price, index + 1]),
        Callback.of(this, this.confirmBuy, [price, index]),
      );
    } else if (state === Exchange.needsStar || state === Exchange.notLearned)
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_ASCEND_STAR);
  }

  private confirmBuy(price: number, index: number): void {
    if (CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_GOLD, demandNum: price });
    else HeroLogic.sendHeroOpen3sResonanceLocationReq(index + 1);
  }

  private onClickCancel(index: number): void {
    ask(
      TemplateReader.getLanguageById(ASK_CANCEL_TEXT, TemplateReader.getGameConfig(Setting.EXCHANGE_REST)),
      Callback.of(this, this.confirmCancel, [this._heroAttributes!.uid, index]),
    );
  }

  private confirmCancel(uid: number, index: number): void {
    HeroLogic.sendHeroResonanceReq(uid, 0, index + 1, CANCEL);
  }

  /** Called once a second while the page is shown. Counts down the time until a skill can be exchanged again. */
  cutDown(): void {
    for (const [index, left] of this.waitSeconds) {
      if (left <= 0) {
        this.setData();
        return;
      }
      this.waitSeconds.set(index, left - 1);
      const row = this.view.getChild('lst_skill').rowAt(index) as SkillRow | null;
      if (row) row.getChild('text_star').text = TemplateReader.getLanguageById(WAIT_TEXT, TimeUtil.numberToTime1(left));
    }
  }

  private eventUnlockLocation({ skillIndex }: { skillIndex: number }): void {
    (this.view.getChild('lst_skill').rowAt(skillIndex - 1) as SkillRow | null)?.getTransition('ani_unlock').play();
  }
}

function ask(content: string, okHandler: Callback): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, okHandler });
}
