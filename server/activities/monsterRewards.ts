import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Page } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { countClearedCities } from '../campaign/campaign';
import { onActivity } from './state';
import { steps } from './steps';

// Activity with rewards for the number of campaign cities in which a player has won all stages

onActivity(
  Page.MAGIC_ARMY_ATTACK_CITY,
  steps({ table: 'MonsterAtk', goal: ({ target }) => target, count: ({ player }) => countClearedCities(player) }),
);
