import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { Requests } from '../../../core/Requests';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Proto } from '../../../proto/Proto';
import { baseQuality, starRow } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { StarSkills } from './StarSkills';
import { StarPage, type StarStep } from '../shared/StarPage';
import { columnText } from '../../../core/columnText';

/**
 * Page that raises the star of a hero. `StarPage` shows and requests the next star; this class gives it what is special
 * about heroes. `StarSkills` shows which skill the next stars open or awaken.
 */
export class HeroInfoUI_Star extends StarPage<HeroDataClass, 'Hero3/HeroInfoUI_Star'> {
  private readonly skills = new StarSkills(this.view);

  constructor() {
    super('Hero3/HeroInfoUI_Star', ['souls', 'stones', 'silver']);
  }

  /** Cost of the next star, and the attributes of the current and the next star. */
  protected override stepOf(hero: HeroDataClass): StarStep {
    const nextStar = starRow(hero.star + 1);
    const quality = baseQuality(hero.id);
    // The table has a column of costs for each quality: "silver,stones".
    const [silver = '', stones = ''] = splitPlaces(columnText(nextStar, `cost${quality}`));
    return {
      souls: {
        soulItem: hero.needSoul,
        // Souls that suit all heroes of this quality can replace his own.
        substituteItem: HeroData.getHeroUseSoul(quality),
        needed: this.atTop ? 0 : HeroData.getHeroSoulNum(hero, nextStar),
      },
      silver,
      stones,
      props: [starRow(hero.star)?.prop ?? '', nextStar?.prop ?? ''],
    };
  }

  protected override drawName(hero: HeroDataClass): void {
    HeroData.getHeroNameCom(hero, this.view.getChild('com_heroname'));
  }

  protected override hasRedDot(hero: HeroDataClass): boolean {
    return HeroData.HeroGetRed(FunctionManageIdx.HERO_ASCEND_STAR, hero);
  }

  override refreshBtnState(): void {
    super.refreshBtnState();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  protected override drawSkills(hero: HeroDataClass): void {
    this.skills.show(hero);
  }

  protected override isWaiting(hero: HeroDataClass): boolean {
    return this.atTop || Requests.isOpen(Proto.API.ProtoHero_HeroUpStarReq, hero.uid);
  }

  protected override question(missing: number, substitute: string): string {
    return TemplateReader.getLanguageById(Text.USE_STAND_INS, [missing, substitute]);
  }

  protected override send(hero: HeroDataClass): void {
    HeroData.HeroPrePropstar = { ...hero.attributes };
    HeroLogic.sendHeroUpStar(hero.uid, hero.star + 1);
  }
}
