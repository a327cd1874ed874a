import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { TeamAni } from './TeamAni';

/** Pages of the controller "c_phantom": whether the player can choose another appearance for the team. */
const PHANTOM_LOCKED = 0;
const HAS_CARDS = 1;
const NO_CARDS = 2;

/** Returns the formation inside `place`, and creates it on the first call. */
export function formationAt(place: Container): TeamAni {
  const existing = place.children.find((child) => child.label === 'TeamAni') as TeamAni | undefined;
  if (existing) return existing;
  const formation = TeamAni.create();
  formation.label = 'TeamAni';
  place.addChild(formation);
  return formation;
}

/**
 * Shows a team as other players see it on the map. The page "c_phantom" tells whether its heroes or their troops have
 * phantom cards, which change the appearance.
 */
export function showTeamLook(cell: UiComponent, heroIds: readonly number[], heroLook: number, troopLook: number): void {
  const { HeroData, CampData } = ManageBasis.classes;
  const hasCards = heroIds.some((id) => {
    const hero = HeroData.getHeroById(id);
    return !!hero && (!!hero.aryPhantomCards?.length || !!CampData.inst.getCamp(hero.itArmy)?.aryPhantomCards?.length);
  });
  cell.setPage(
    'c_phantom',
    !FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_PHANTOM) ? PHANTOM_LOCKED : hasCards ? HAS_CARDS : NO_CARDS,
  );
  cell.getChild('lod_team_bg').url = ResConfig.getBg('ground_back');
  const formation = formationAt(cell.getChild('lod_show').node);
  formation.visible = heroIds.length > 0;
  if (heroLook && troopLook) formation.refresh(heroLook, troopLook, BattleConfig.DIR_BOTTOM_LEFT);
}
