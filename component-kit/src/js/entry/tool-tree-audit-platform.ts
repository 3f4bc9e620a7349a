export { AuditPlatform as default } from '../tool/tree/admin/audit-platform';
