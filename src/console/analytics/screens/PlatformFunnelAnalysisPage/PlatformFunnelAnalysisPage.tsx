export default function PlatformFunnelAnalysisPage() {
  return null;
}
