import type { Container } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { TeamAni } from './TeamAni';

/** Pages of the controller "c_phantom": whether the player can choose another appearance for the team. */
enum Phantom {
  LOCKED,
  HAS_CARDS,
  NO_CARDS,
}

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
export function showTeamLook(
  teamCell: UiComponent,
  heroIds: readonly number[],
  heroLook: number,
  troopLook: number,
): void {
  teamCell.setPage('c_phantom', phantomPage(heroIds));
  // Troop groups stand in the scenery of the place where they are, so their cells have no ground of their own.
  const ground = teamCell.findChild('lod_team_bg');
  if (ground) ground.url = ResConfig.getBg('ground_back');
  const formation = formationAt(teamCell.getChild('lod_show').node);
  formation.visible = heroIds.length > 0;
  if (heroLook && troopLook) formation.refresh(heroLook, troopLook, BattleConfig.DIR_BOTTOM_LEFT);
}

function phantomPage(heroIds: readonly number[]): Phantom {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_PHANTOM)) return Phantom.LOCKED;
  return heroIds.some(hasPhantomCard) ? Phantom.HAS_CARDS : Phantom.NO_CARDS;
}

/** Whether the player has a phantom card for the hero or for the troops that he leads. */
function hasPhantomCard(heroId: number): boolean {
  const { HeroData, CampData } = ManageBasis.classes;
  const hero = HeroData.getHeroById(heroId);
  if (!hero) return false;
  return !!hero.aryPhantomCards?.length || !!CampData.inst.getCamp(hero.itArmy)?.aryPhantomCards?.length;
}
