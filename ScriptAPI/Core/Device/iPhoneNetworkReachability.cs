namespace OrvelEngine {
    public enum iPhoneNetworkReachability {
        NotReachable,
        ReachableViaCarrierDataNetwork,
        ReachableViaLocalAreaNetwork
    }
}
