export { buildLocalDemoDashboard, type LocalDemoDashboard } from './dashboard-report';
export { answerReport } from './report-routes';
export {
  localDemoPersonalTips,
  localDemoTeamTips,
  type LocalDemoTipsReport,
  type LocalDemoTipTotals,
} from './tips-report';
export { answerTipsReport } from './tips-requests';
export { buildPersonalTipsRange, canViewTeamTips, validatePersonalTipsDates } from './tips-rules';
