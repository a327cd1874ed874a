import type { Body } from './body';
import { HeroState } from '../../../citywar/HeroState';
import { ManageBasis } from '../../../core/ManageBasis';
import { PlayerGroupsData } from '../../../citywar/PlayerGroupsData';
import { getHeroCityID } from '../../../recruit/poolContents';
import { TemplateReader } from '../../../core/TemplateReader';
import { cityName } from '../../../core/names';
import { placeOf } from '../../../citywar/groupPlaces';
import { recall } from '../../../citywar/callBack';

// Texts beside the hero in the hero and troop window.

const JOINS_AFTER_TEXT = 211071;

/**
 * Shows where the hero's troop group is while it is away, with a button that calls the group back. `heroId` is 0 if there
 * is nothing to show.
 */
export function showGroupState(body: Body, heroId: number): void {
  const group = heroId ? PlayerGroupsData.getisHeroInGroup(heroId) : null;
  const isAway = !!group && group.nState !== HeroState.NORMAL;
  body.getChild('gp_1').visible = isAway;
  if (!isAway) return;
  body.getChild('text_place').text = placeOf(group);
  body
    .getChild('btn_recall')
    .offAll(showGroupState)
    .onClick(showGroupState, () => recall(group, heroId));
}

/**
 * Some heroes join the player when he has conquered a city: names this city until then. `missingHeroId` is 0 if there is
 * nothing to show.
 */
export function getHeroFromCity(body: Body, missingHeroId: number): void {
  const cityText = body.getChild('text_city');
  const city = missingHeroId ? getHeroCityID(missingHeroId) : 0;
  cityText.visible = city > 0 && !ManageBasis.classes.WorldMapData.getCityIsClearance(city);
  if (cityText.visible) cityText.text = TemplateReader.getLanguageById(JOINS_AFTER_TEXT, [cityName(city)]);
}
