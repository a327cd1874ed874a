import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { on, onLogin } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { hasApps } from './profile';
import { need } from '../core/Refusal';
import { give } from './rewards';
import { claimSign, onSign, signsOf } from './signs';
import { setting } from '../core/tables';

const CHANGED_SIGNS = 1;
const ALL_SIGNS = 2;

// The request can contain the answers of a survey.
allowLongTexts('ProtoPlayer_PlayerGetComRwdSignReq', 5000);
on('ProtoPlayer_PlayerGetComRwdSignReq', ({ key, value }, context) => ({
  cover: CHANGED_SIGNS,
  signMap: claimSign(key, value, context),
}));

/**
 * The reward for a rating in the app store. The client shows it when it receives the sign, so no reward text is
 * returned.
 */
onSign('guideUserRatings', (_value, context, signs) => {
  need(hasApps(context.server));
  need(!signs.guideUserRatings, Text.CLAIMED);
  signs.guideUserRatings = String(Math.floor(context.now * 1000));
  give(context, setting(Setting.REVIEW_GIFT));
  return '';
});

onLogin((context) =>
  context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: ALL_SIGNS, signMap: signsOf(context) }),
);
