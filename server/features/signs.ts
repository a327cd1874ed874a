/*
 * Answers a claim with just that claim's result, and sends everything from `signsOf` at login;
 * `cover` tells the two apart.
 */
import { on, onLogin } from '../handlers';
import { claimSign, signsOf } from '../signs';

const NEWS = 1;
const ALL = 2;

on('ProtoPlayer_PlayerGetComRwdSignReq', ({ key, value }, context) => ({
  cover: NEWS,
  signMap: claimSign(key, value, context),
}));
onLogin((context) => context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: ALL, signMap: signsOf(context) }));
