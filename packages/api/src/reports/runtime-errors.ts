import { getActiveCashierSession, isLocalDemoActive, mobileFailureVersion } from '@brivel/core';
import { textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { APP_ROOT_COMPONENT, CASHIER_FEATURE_NAME, CLIENT_PLATFORM_NAME, MOBILE_AGENT_ROLE } from './client-names';
import { fileFailureReport, logMobileKovraBug } from './filing';
import type { FailureReport, KovraBugRecord } from './reports.types';
import { safeValue, thrownFact } from './thrown-value';

export interface RuntimeErrorInput {
  /** Where the error was caught. An error boundary's scope contains "error-boundary". */
  readonly scope: string;
  readonly fatal?: boolean;
  readonly severity?: string;
  readonly error?: unknown;
  readonly description?: string | null;
  readonly stackTrace?: string | null;
  readonly componentStack?: string | null;
  readonly title?: string;
  readonly featureArea?: string;
  readonly linkedActiveFeature?: string;
  readonly affectedComponents?: readonly string[];
  readonly metadata?: object;
}

interface ErrorFacts {
  readonly name: string | undefined;
  readonly description: string;
  readonly stack: string | undefined;
}

const LOGGER_NAME = 'mobile-runtime-logger';
const MAX_REMEMBERED_ERRORS = 100;

const reportedErrors = new Set<string>();
let installed = false;

function readFacts({ error, description, stackTrace }: RuntimeErrorInput): ErrorFacts {
  const describeError = () =>
    error ? (thrownFact(error, 'message') ?? textOf(error)) : 'Mobile runtime error captured.';
  return {
    name: thrownFact(error, 'name'),
    description: description ?? describeError(),
    stack: stackTrace ?? thrownFact(error, 'stack'),
  };
}

function isSevere({ fatal, severity, scope }: RuntimeErrorInput): boolean {
  return fatal === true || severity === 'CRITICAL' || scope.includes('error-boundary');
}

/** True the first time only: a screen that fails at every render must not flood the service. */
function claimReport({ name = '', description, stack = '' }: ErrorFacts): boolean {
  const key = [name, description, stack.split('\n')[0]].join(':');
  if (reportedErrors.has(key)) return false;
  if (reportedErrors.size >= MAX_REMEMBERED_ERRORS) reportedErrors.clear();
  reportedErrors.add(key);
  return true;
}

function failureReport(input: RuntimeErrorInput, facts: ErrorFacts): FailureReport {
  return {
    tenant: getActiveCashierSession().tenantName || null,
    source: 'mobile-error-boundary',
    reason: 'MOBILE_RENDER_ERROR',
    message: facts.description || facts.name || 'Unknown mobile runtime error',
    ...mobileFailureVersion(),
    deskshell: false,
    context: {
      platform: CLIENT_PLATFORM_NAME,
      scope: input.scope,
      fatal: input.fatal ?? false,
      errorName: facts.name,
      stack: facts.stack,
      componentStack: input.componentStack ?? null,
    },
  };
}

function bugRecord(input: RuntimeErrorInput, facts: ErrorFacts): KovraBugRecord {
  const { scope, fatal = false, componentStack } = input;
  return {
    featureArea: input.featureArea ?? CASHIER_FEATURE_NAME,
    title: input.title ?? (fatal ? 'Fatal mobile runtime error' : 'Mobile runtime error'),
    description: facts.description,
    stepsToReproduce: `Automatically captured from mobile scope: ${scope}`,
    expectedVsActual:
      'Expected: mobile POS flow remains stable or shows a handled recoverable error. Actual: unhandled runtime exception reached centralized mobile logging.',
    severity: input.severity ?? (fatal ? 'CRITICAL' : 'HIGH'),
    status: 'NEW',
    rootCause:
      'Runtime error captured automatically. Root cause requires follow-up analysis with the captured stack and runtime context.',
    affectedComponents: input.affectedComponents ?? [APP_ROOT_COMPONENT, 'React Native runtime'],
    linkedActiveFeature: input.linkedActiveFeature ?? CASHIER_FEATURE_NAME,
    resolutionPlan:
      'Reproduce from the captured scope and stack trace, identify the failing component or service state, add a focused regression test, and update this KOVRA record before marking fixed.',
    estimatedEffort: 'Triage',
    assignedAgentRole: MOBILE_AGENT_ROLE,
    note: `Automatically logged by mobile KOVRA runtime logger from ${scope}.`,
    runtimeError: true,
    stackTrace: facts.stack ?? componentStack ?? null,
    runtimeContext: {
      scope,
      fatal,
      componentStack,
      metadata: safeValue(input.metadata ?? {}),
      error: safeValue(input.error),
    },
    reportedBy: LOGGER_NAME,
    createdBy: LOGGER_NAME,
  };
}

/** A severe error makes a failure report, and for the operator's tenant every error makes a bug record. Never fails. */
export function logMobileRuntimeError(input: RuntimeErrorInput): void {
  if (isLocalDemoActive()) return;
  try {
    const facts = readFacts(input);
    if (isSevere(input) && claimReport(facts)) fileFailureReport(failureReport(input, facts));
    logMobileKovraBug(bugRecord(input, facts));
  } catch (error) {
    // Anything can be thrown, even a value without a text form. The first error must still reach its handler.
    device.log.warn('A runtime error could not be reported.', error);
  }
}

/** Puts the logger in front of the global error handler, once. */
export function installMobileKovraRuntimeLogger(): void {
  if (installed) return;
  installed = true;
  const previous = device.errors.getGlobalHandler();
  device.errors.setGlobalHandler((error, isFatal) => {
    logMobileRuntimeError({
      scope: 'global-error-handler',
      fatal: Boolean(isFatal),
      error,
      affectedComponents: [APP_ROOT_COMPONENT, 'ErrorUtils'],
    });
    previous?.(error, isFatal);
  });
}
