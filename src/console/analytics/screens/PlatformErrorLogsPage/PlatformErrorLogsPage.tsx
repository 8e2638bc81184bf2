export default function PlatformErrorLogsPage() {
  return null;
}
