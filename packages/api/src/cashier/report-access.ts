import { brivelApi } from '../facade';

const { reports } = brivelApi;

export const reportAccess = {
  reports: {
    getCashierSessionCash: reports.fetchCashierSessionCashSales,
    getSummary: reports.fetchSummary,
    getCashSales: reports.fetchCashSales,
    getGrossSales: reports.fetchGrossSales,
    getTips: reports.fetchTips,
    getDashboard: reports.fetchDashboardReport,
    getOwnerDashboard: reports.fetchOwnerDashboardReport,
    getDashboardExecutiveSummary: reports.fetchDashboardExecutiveSummary,
    getDashboardProductAnalytics: reports.fetchDashboardProductAnalytics,
    getDashboardInventoryHealth: reports.fetchDashboardInventoryHealth,
    getDashboardCannabisCompliance: reports.fetchDashboardCannabisCompliance,
    getTipAudit: reports.fetchTipAudit,
    getReassignments: reports.fetchReassignments,
    getEmployeeCloseout: reports.fetchEmployeeCloseout,
    getCloseout: reports.fetchCloseoutReport,
    getTotalUsers: reports.fetchTotalUsers,
    getTotalOrders: reports.fetchTotalOrders,
    getTotalSales: reports.fetchTotalSales,
    getTotalStores: reports.fetchTotalStores,
  },
};
