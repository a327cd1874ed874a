import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { TeamAni } from './TeamAni';

/** Pages of "c_phantom": whether the player can choose another look. */
const CLOSED = 0;
const HAS_CARDS = 1;
const NO_CARDS = 2;

/** The formation that stands at a place; it is made once. */
export function formationAt(place: Container): TeamAni {
  const known = place.children.find((child) => child.label === 'TeamAni') as TeamAni | undefined;
  if (known) return known;
  const formation = TeamAni.create();
  formation.label = 'TeamAni';
  place.addChild(formation);
  return formation;
}

/** A team as others see it march, and whether its heroes or their troops have phantom cards for another look. */
export function showTeamLook(cell: UiComponent, heroIds: readonly number[], heroLook: number, troopLook: number): void {
  const { HeroData, CampData } = ManageBasis.classes;
  const hasCards = heroIds.some((id) => {
    const hero = HeroData.getHeroById(id);
    return !!hero && (!!hero.aryPhantomCards?.length || !!CampData.inst.getCamp(hero.itArmy)?.aryPhantomCards?.length);
  });
  cell.setPage(
    'c_phantom',
    !FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_PHANTOM) ? CLOSED : hasCards ? HAS_CARDS : NO_CARDS,
  );
  cell.getChild('lod_team_bg').url = ResConfig.getBg('ground_back');
  const formation = formationAt(cell.getChild('lod_show').node);
  formation.visible = heroIds.length > 0;
  if (heroLook && troopLook) formation.refresh(heroLook, troopLook, BattleConfig.DIR_BOTTOM_LEFT);
}
