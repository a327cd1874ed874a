import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiObject } from '../../engine/ui/UiObject';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import type { RecommendData } from './RecommendData';

const TITLE_TEXT = 109100;
enum SourceButton {
  SHOWN,
  HIDDEN,
}
enum HeroMark {
  NONE,
  MISSING,
}

const ROLE_TEXT = 906010;
const REASON_TEXT = 906011;
const TALENT_TEXT = 906015;
const TALENTS_LATER_TEXT = 212083;
/** Setting with the ids of heroes who can only be bought. */
const SOLD_HEROES = 105030;
const HERO_OFFERS = { lv: 7, tab: 3 };
const TALENT_PAGE = 6;

/** Window that lists the heroes who are useful for the panel from which it was opened, and shows where to get them. */
export class Recommend extends QF_Window<'Common/Recommend'> {
  private recommendations: RecommendData['aryHero'] = [];

  constructor() {
    super('Common/Recommend');
    const list = this.view.getChild('lst_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawHero);
  }

  override onDisplay(record: RecommendData): boolean {
    super.onDisplay(record);
    this.recommendations = record.aryHero.filter(({ heroid }) => HeroLogic.getIsShowHero(Number(heroid)));
    GameEventManager.on(GameEventType.HERO_TALENT_UPDATA, this, this.draw);
    this.draw();
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  private draw(): void {
    const ownedCount = this.recommendations.filter(({ heroid }) => HeroData.getHeroById(heroid)).length;
    this.setTitle({ strTitle: TemplateReader.getLanguageById(TITLE_TEXT, [ownedCount, this.recommendations.length]) });
    this.view.getChild('lst_hero').numItems = this.recommendations.length;
  }

  /** Shows a recommended hero: his role, the reason and his first talent. */
  private drawHero(index: number, item: UiOf<'Common/Recommend.lst_hero_item'>): void {
    const { heroid, title: role, tips: reason } = this.recommendations[index];
    const id = Number(heroid);
    const ownHero = HeroData.getHeroById(id);
    const slot = item.getChild('btn_hero');
    ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${id}`).setOnClick(false);
    slot.setPage('c_herostate', ownHero ? HeroMark.NONE : HeroMark.MISSING);
    item.setPage('c_state', ownHero ? SourceButton.HIDDEN : SourceButton.SHOWN);
    item.getChild('text_heroName').text = TemplateReader.getLanguageById(ROLE_TEXT, [role]);
    item.getChild('text_heroDescribe').text = TemplateReader.getLanguageById(REASON_TEXT, [reason]);
    item.getChild('text_herotalent').text = firstTalentText(id);
    item.setPage('c_talent', !!ownHero && HeroData.isTalentActive(ownHero, 0));
    const handleTap = (button: UiObject, open: () => void) => {
      button.offAll(this);
      button.onClick(this, open);
    };
    // Shows the hero with all upgrades.
    handleTap(slot, () => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true }));
    handleTap(item.getChild('btn_talent'), () => openTalent(id));
    handleTap(item.getChild('btn_get'), () => showSources(id));
  }
}

function firstTalentText(heroId: number): string {
  const talents = TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.talentSkill ?? '';
  // "position:unused:skill"
  const [, , skillId] = HeroData.getTalentSkill(talents, 0);
  const talent = TemplateReader.getTemplateById(TemplateReader.SKILL, Number(skillId));
  return talent ? TemplateReader.getLanguageById(TALENT_TEXT, [talent.name]) : '';
}

/** Opens the hero's talents if the player's level is high enough for them. */
function openTalent(selectID: number): void {
  const functions = FunctionManage.inst;
  if (functions.IsOpen(FunctionManageIdx.HERO_TALENT))
    openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID, tab: TALENT_PAGE });
  else prompt(TALENTS_LATER_TEXT, functions.getOpenLV(FunctionManageIdx.HERO_TALENT));
}

/** Shows the player how to get a hero: where he is sold, or where to get his souls. */
function showSources(heroId: number): void {
  // The setting lists hero ids with any other characters between them.
  const soldHeroes = TemplateReader.getGameConfig(SOLD_HEROES).split(/\D+/).map(Number);
  if (soldHeroes.includes(heroId)) {
    openPanel(PanelManageIdx.RECHARGE_DLG, HERO_OFFERS);
    return;
  }
  const soulItem = Number(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.needSoul);
  const demandNum = HeroData.getNeedSoulNum(heroId);
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: soulItem, demandNum });
}
