/*
 * Plugs heroes into the shared `LevelPage`, which holds the state and flow, while the overrides
 * here supply table data, checks and the request. The hero is passed in on each call that needs
 * one, so nothing is stored in this class. What a request leaves behind for its reply lives in the
 * shared `HeroData` instead.
 */
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { ManageBasis } from '../../../core/ManageBasis';
import { Requests } from '../../../core/Requests';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { LevelPage, type LevelRow, playerExperience, type Source } from '../shared/LevelPage';

const LEVEL_SOUND = 116;

/** The page that raises the level of a hero. */
export class HeroInfoUI_UP extends LevelPage<HeroDataClass> {
  protected override drawName(hero: HeroDataClass): void {
    HeroData.getHeroNameCom(hero, this.view.getChild('com_heroname'));
  }

  protected override levelText(level: number): string {
    return TemplateReader.getLanguageById(Text.HERO_LEVEL, level);
  }

  /**
   * A level without a table row gives 0 experience and no attributes, and a non-numeric `exp` also
   * counts as 0.
   */
  protected override rowOf(level: number): LevelRow {
    const row = TemplateReader.getTemplateById(TemplateReader.HEROLV, level);
    return { exp: Number(row?.exp) || 0, props: row ? HeroData.getItProp(row) : {} };
  }

  protected override attributesOf(hero: HeroDataClass): Record<string, number> {
    return hero.attributes;
  }

  protected override hasRedDot(hero: HeroDataClass): boolean {
    return HeroData.getIsUpLevel(hero);
  }

  /**
   * The level cap comes first: a hero of level 40 with a player of level 40 lacks player
   * experience, even if books are in stock. Below the cap, one book of any listed kind is enough
   * for null, meaning nothing is missing.
   */
  protected override missingSource(hero: HeroDataClass): Source | null {
    if (hero.lv >= CharData.lv) return playerExperience();
    if (SysGameConfig.LV_UP_ITEM_ID.some((book) => CharData.getResValue(book) > 0)) return null;
    return { itemID: ManageBasis.classes.WorldMapData.getMaxExpItemID() };
  }

  protected override send(hero: HeroDataClass, all: boolean): void {
    if (!all) QF_SoundManager.playOtherSound(LEVEL_SOUND);
    HeroLogic.sendHeroLvUseItem(hero.uid, all ? 1 : 0);
    HeroData.inst.heroUpdataType = 0;
  }

  protected override isWaiting(hero: HeroDataClass): boolean {
    return Requests.isOpen(Proto.API.ProtoHero_HeroUseItemUpLvReq, hero.uid);
  }

  /** Several heroes can have an open request at the same time. */
  protected override isReplyForOther(hero: HeroDataClass): boolean {
    // While the shown hero's own request is still open, a reply is taken to belong to another
    // hero.
    return this.isWaiting(hero);
  }

  /**
   * Any `continuousUp` other than 0 counts as a request for all levels.
   */
  protected override lastRequest(): { from: number; all: boolean } {
    return { from: HeroData.inst.heroPreviousLv, all: HeroData.continuousUp !== 0 };
  }

  protected override onLevelUpShown(): void {
    GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
  }

  /**
   * `guideDone` runs after the base method without checking whether a request was sent.
   */
  override sendAllLevel(): void {
    super.sendAllLevel();
    guideDone();
  }
}
