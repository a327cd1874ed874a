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
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { type Fate, fateOf, propLines, showCompanions, showOwnHero, skillDesc } from '../shared/fates';
import { press } from '../shared/press';
import { Page } from '../../../ui/framework/Page';
import { SkillExchanges } from './SkillExchanges';

type FateRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_Fate_item'>;
type SkillRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_skill_item'>;

const { API } = Proto;
const fataMaxLv = GameDataConfig.HERO_MAX_FATE_LENGTH;

/** Pages of "c_tab". */
enum Tab {
  /** The list of bonds without tabs, until the player has unlocked exchanges of skills. */
  ONLY_FATES,
  FATES,
  EXCHANGES,
}

interface FateState {
  /** 0 until the player has activated the bond. */
  level: number;
  /** Silver that the next level costs. */
  price: number;
  ownsAllHeroes: boolean;
  /** Whether the player can raise the bond, if he has the silver. */
  canRise: boolean;
  hasSilver: boolean;
}

/**
 * Fates, which are bonds between heroes. A bond gives attributes and a skill when the player owns all of its heroes.
 * The other tab of the page has the skills that related heroes exchange (`SkillExchanges`).
 */
export class HeroInfoUI_Fate extends Page<'Hero3/HeroInfoUI_Fate'> {
  /** The hero whose bonds the page shows. */
  private _heroAttributes: HeroDataClass | undefined;
  /** His bonds, in the order of the list. */
  private _FateDataArr: Fate[] = [];
  private readonly exchanges = new SkillExchanges(this.view);

  constructor() {
    super('Hero3/HeroInfoUI_Fate');
    const { view } = this;
    view.getChild('lst_Fate').setVirtual();
    view.getChild('lst_Fate').setRenderer(this, this.onFateRender);
    view.getChild('btn_skill1').onClick(this, this.onClickTab, [Tab.FATES]);
    view.getChild('btn_skill2').onClick(this, this.onClickTab, [Tab.EXCHANGES]);
  }

  private get tab(): Tab {
    return this.view.findController('c_tab')!.selectedIndex;
  }

  /** Shows the bonds of a hero, and the skills that he can exchange. Called again after each change. */
  setData(hero: HeroDataClass | undefined = this._heroAttributes): void {
    this._heroAttributes = hero;
    // Plays an effect over a skill when the player has bought its exchange. Registering again changes nothing.
    GameEventManager.onMsg(API.ProtoHero_HeroOpen3sResonanceLocationReq, this, this.eventUnlockLocation);
    const { view } = this;
    // The player must unlock exchanges before he sees tabs. The tab with the exchanges stays open if it was open.
    const hasUnlockedExchanges = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_CHANGE_SK);
    if (!hasUnlockedExchanges) view.setPage('c_tab', Tab.ONLY_FATES);
    else if (this.tab !== Tab.EXCHANGES) view.setPage('c_tab', Tab.FATES);

    this._FateDataArr = splitList(hero?.heroYuan)
      .map(fateOf)
      .filter((fate) => !!fate);
    view.getChild('lst_Fate').numItems = this._FateDataArr.length;
    view.getChild('empty').visible = !this._FateDataArr.length && this.tab !== Tab.EXCHANGES;
    this.exchanges.drawSkills(hero);
    if (this.tab === Tab.EXCHANGES) this.exchanges.markSeen();
    this.showTabRedDots();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  /** Called when the player's silver has changed: he may be able to pay for other bonds. */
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

  /**
   * Draws a bond with its heroes, and what its current level gives. A bond that is not active shows its first level.
   */
  private onFateRender(index: number, row: FateRow): void {
    const fate = this._FateDataArr[index];
    const { id: heroId } = this._heroAttributes!;
    const state = getIsAcTive(fate);
    // The first level has index 0. Levels are shown as stars: page 0 has one star.
    const levelIndex = Math.max(state.level - 1, 0);
    const attributeLines = propLines(fate.props[levelIndex]);
    const skillLine = skillDesc(fate.skills[levelIndex]);
    row.getChild('com_xin').setPage('c_star', levelIndex);
    row.setPage('c_full', state.level >= fataMaxLv);
    row.setPage('c_active', state.ownsAllHeroes && state.level > 0);
    row.getChild('text_name').text = fate.name;
    showOwnHero(row.getChild('icon_hero'), heroId);
    showCompanions(row.getChild('lst_icon'), fate, heroId);
    row.getChild('text_attributes').title = [...attributeLines, skillLine].filter(Boolean).join('\n');
    this.showNextLevel(row, fate, state);
    press(row.getChild('btn_more'), this, () => this.openFateDetail(fate.id));
  }

  /** Shows the price of the next level and the button that raises the bond, or the star that the heroes still need. */
  private showNextLevel(row: FateRow, fate: Fate, state: FateState): void {
    const { level, ownsAllHeroes, canRise, price, hasSilver } = state;
    const label = row.getChild('text_NNum');
    const icon = row.getChild('lod_ItemIcon');
    // "type:item:count"; undefined after the last level.
    const currency = fate.costs[level]?.split(':')[1] ?? GameDataConfig.RESOURCE_ID_SILVER;
    label.text = price ? ComFunConfig.frameColorCurrSilver(price) : '';
    icon.url = ResConfig.getUItemIconUrl(currency);
    // The player owns the heroes but cannot raise the bond: it has the highest level, or the heroes lack stars. Then the
    // needed star is shown in place of the price. A bond with 3 levels rises when its heroes have 3 stars.
    const hidesPrice = ownsAllHeroes && !canRise;
    label.visible = icon.visible = !hidesPrice;
    const showsNeededStar = hidesPrice && level < fataMaxLv;
    row.getChild('text_star').text = showsNeededStar ? TemplateReader.getLanguageById(Text.NEEDS_STAR, level) : '';
    const button = row.getChild('btn_chakan_ltx');
    button.enabled = canRise;
    button.showRedPoint(canRise && hasSilver);
    press(button, this, () => this.ShowFateUi(fate));
  }

  private openFateDetail(fateID: number): void {
    openPanel(PanelManageIdx.HERO_FATE_DETAIL, { fateID, heroId: this._heroAttributes!.id });
  }

  /**
   * Requests the next level of a bond. Without enough silver, shows the player where he gets it. After the reply, a window
   * shows the old and the new values, which are passed here.
   */
  private ShowFateUi(fate: Fate): void {
    const { level, canRise, price, hasSilver } = getIsAcTive(fate);
    if (!canRise) return;
    if (!hasSilver) {
      HeroData.getMoneyFrom(price);
      return;
    }
    const { id, lv } = this._heroAttributes!;
    const highestLevel = fate.props.length;
    HeroLogic.sendHeroUpFate(fate.id, {
      id,
      lv,
      name: fate.name,
      star: level,
      maxLv: highestLevel,
      ...valuesOfUpgrade(fate, level),
    });
  }

  /** Called once a second while the page is shown. */
  cutDown(): void {
    const isWaitOver = this.exchanges.countDown();
    if (isWaitOver) this.setData();
  }

  private eventUnlockLocation({ skillIndex }: { skillIndex: number }): void {
    (this.view.getChild('lst_skill').rowAt(skillIndex - 1) as SkillRow | null)?.getTransition('ani_unlock').play();
  }
}

/**
 * What the player has reached of a bond, and whether he can raise it. He needs all heroes of the bond, each with at
 * least as many stars as the bond has levels.
 */
function getIsAcTive(fate: Fate): FateState {
  const level = HeroData.getHeroFateLv(fate.id);
  const heroes = fate.heroes.map((id) => HeroData.getHeroAttributes(id));
  const ownsAllHeroes = heroes.every((hero) => !!hero);
  const hasNextLevel = level < fataMaxLv && !!fate.costs[level];
  const price = costCount(fate.costs[level]);
  return {
    level,
    price,
    ownsAllHeroes,
    canRise: ownsAllHeroes && hasNextLevel && heroes.every((hero) => hero!.star >= level),
    hasSilver: CharData.silver >= price,
  };
}

/**
 * Attributes and skill of a bond before and after it rises from `level`. The window about an activation (from level 0)
 * shows only one column, the old values: there it gets the values of the first level.
 */
function valuesOfUpgrade({ props, skills }: Fate, level: number) {
  if (level === 0) return { lastProp: props[0], lastskillId: skills[0] ?? 0 };
  return {
    lastProp: props[level - 1],
    lastskillId: skills[level - 1] ?? 0,
    newProp: props[level],
    newskillId: skills[level] ?? 0,
  };
}
