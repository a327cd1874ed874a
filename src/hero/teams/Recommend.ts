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
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import type { RecommendData } from './RecommendData';

const TITLE_TEXT = 109100;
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
  private rows: RecommendData['aryHero'] = [];

  constructor() {
    super('Common/Recommend');
    const list = this.view.getChild('lst_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawHero);
  }

  override onDisplay(record: RecommendData): boolean {
    super.onDisplay(record);
    this.rows = record.aryHero.filter((row) => HeroLogic.getIsShowHero(Number(row.heroid)));
    GameEventManager.on(GameEventType.HERO_TALENT_UPDATA, this, this.draw);
    this.draw();
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  private draw(): void {
    const owned = this.rows.filter((row) => HeroData.getHeroById(row.heroid)).length;
    this.setTitle({ strTitle: TemplateReader.getLanguageById(TITLE_TEXT, [owned, this.rows.length]) });
    this.view.getChild('lst_hero').numItems = this.rows.length;
  }

  private drawHero(index: number, item: UiOf<'Common/Recommend.lst_hero_item'>): void {
    const { heroid, title, tips } = this.rows[index];
    const id = Number(heroid);
    const hero = HeroData.getHeroById(id);
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const slot = item.getChild('btn_hero');
    ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${id}`).setOnClick(false);
    slot.setPage('c_herostate', hero ? 0 : 1);
    item.setPage('c_state', hero ? 1 : 0);
    item.getChild('text_heroName').text = TemplateReader.getLanguageById(ROLE_TEXT, [title]);
    item.getChild('text_heroDescribe').text = TemplateReader.getLanguageById(REASON_TEXT, [tips]);
    const talent = TemplateReader.getTemplateById(
      TemplateReader.SKILL,
      Number(HeroData.getTalentSkill(row?.talentSkill ?? '', 0)[2]),
    );
    item.getChild('text_herotalent').text = talent ? TemplateReader.getLanguageById(TALENT_TEXT, [talent.name]) : '';
    item.setPage('c_talent', hero && HeroData.isTalentActive(hero, 0) ? 1 : 0);
    for (const [button, press] of [
      [slot, () => openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true })],
      [item.getChild('btn_talent'), () => openTalent(id)],
      [item.getChild('btn_get'), () => showSources(id)],
    ] as const) {
      button.offAll(this);
      button.onClick(this, press);
    }
  }
}

function openTalent(selectID: number): void {
  const functions = FunctionManage.inst;
  if (functions.IsOpen(FunctionManageIdx.HERO_TALENT))
    openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID, tab: TALENT_PAGE });
  else prompt(TALENTS_LATER_TEXT, functions.getOpenLV(FunctionManageIdx.HERO_TALENT));
}

function showSources(heroId: number): void {
  const sold = TemplateReader.getGameConfig(SOLD_HEROES).split(/\D+/).map(Number);
  const itemID = Number(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.needSoul);
  if (sold.includes(heroId)) openPanel(PanelManageIdx.RECHARGE_DLG, HERO_OFFERS);
  else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: HeroData.getNeedSoulNum(heroId) });
}
